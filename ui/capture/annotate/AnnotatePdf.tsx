/*
 * Lets the user draw on the pages of a PDF and writes the marks into it. useOpenPdf opens the file
 * at the path from useAnnotated, and Opening is shown until it is there. DrawingScreen reports the
 * page through onPage, which makes usePagePicture draw just that page. On saving, the sheets go
 * through summaryOf, if a summary is wanted, then into pdf.write, and the bytes go to save.
 */
import { useEffect, useState } from 'react';
import type { OpenPDF, OpenPicture } from '../../../host/types';
import type { Sheets } from '../../editor/attachments/sheet';
import { textsOf } from '../../i18n';
import { DrawingScreen, MoreButton } from '../drawing/DrawingScreen';
import { SummaryIcon } from '../drawing/icons';
import { useOpenPdf } from '../pdf/useOpenPdf';
import { fitted } from './AnnotatePicture';
import { annotationGroups, annotationInk } from './annotationTools';
import { Opening } from './Opening';
import { PagesDrawer } from './PagesDrawer';
import { summaryOf } from './summary';
import { useAnnotated } from './useAnnotated';

const text = textsOf('Pintle');

/**
 * Takes the failure of hasSummary() below: the choice then stays as it was.
 */
const nothing = () => {};

/** With this width, a page is still sharp on a phone when it is enlarged twice. */
const PIXELS_ACROSS = 2200;

/** The picture of the page to draw on. Until it is loaded, the page is white. */
function usePagePicture(pdf: OpenPDF | undefined, page: number) {
  // The page number is kept with its picture. After a page change there is a render before the
  // effect has cleaned up, and the number shows that the picture belongs to the old page.
  const [drawn, setDrawn] = useState<{ page: number; picture: OpenPicture }>();
  useEffect(() => {
    if (!pdf) return;
    const end = new AbortController();
    let picture: OpenPicture | undefined;
    // The scale depends on the page, so that each gets the same number of pixels across: a page
    // 550 wide is drawn at 2200 / 550 = 4, one 1100 wide at 2.
    pdf.draw(page, { scale: PIXELS_ACROSS / pdf.pages[page]!.width, signal: end.signal }).then(
      (next) => {
        picture = next;
        // A drawing can still finish after the abort. The cleanup has run by then and found no
        // picture to close, so it is closed here.
        if (end.signal.aborted) next.close();
        else setDrawn({ page, picture: next });
      },
      // The page stays white: it is damaged, or isn't shown any more.
      () => {},
    );
    // Runs when the PDF or page changes, and on unmount. It closes a picture that has already
    // arrived; a later one sees the aborted signal and is closed on arrival.
    return () => {
      end.abort();
      setDrawn(undefined);
      picture?.close();
    };
  }, [pdf, page]);
  return drawn;
}

export function AnnotatePdf() {
  const { path, resource, drawnOn, save, leave, tellBroken, dropEmpty } = useAnnotated('pdf');
  const { filename = 'Document.pdf' } = resource;
  const { pdf, prompt } = useOpenPdf({ path, onGiveUp: leave, onError: tellBroken });
  const [page, setPage] = useState(0);
  const drawn = usePagePicture(pdf, page);
  // Starts as true, and stays so if the check below fails.
  const [hasSummary, setSummary] = useState(true);
  useEffect(() => {
    // If the file already has a summary, it only gets another one on request.
    void pdf?.hasSummary().then((isThere) => setSummary(!isThere), nothing);
  }, [pdf]);

  // The PDF is there whenever this runs, because DrawingScreen, which gets this function, is only
  // rendered with one. Without any marks summaryOf gives undefined, so no summary is written even
  // if one is chosen.
  const write = async (sheets: Sheets) => {
    const summary = hasSummary ? await summaryOf(pdf!, sheets, filename) : undefined;
    const bytes = await pdf!.write({ sheets, summary });
    return save({ bytes, mime: 'application/pdf', width: 0, height: 0 }, filename);
  };
  return (
    <>
      {pdf ? (
        <DrawingScreen
          {...annotationInk}
          title={filename}
          groups={annotationGroups()}
          isPaper
          blankOf={(at, room) => fitted(pdf.pages[at]!, room)}
          pictureOf={(at) => (drawn?.page === at ? drawn.picture : undefined)}
          onPage={setPage}
          drawnOn={drawnOn}
          discardMessage={text('discardChangesMessage')}
          buttons={({ sheets, openMenu }) => (
            <MoreButton
              label={text('annotationOptions')}
              onPress={() =>
                openMenu([
                  {
                    key: 'overflow',
                    title: null,
                    data: [
                      {
                        key: 'includeSummaryPage',
                        title: text('includeSummaryPage'),
                        image: SummaryIcon,
                        isSelected: hasSummary,
                        isDisabled: ![...sheets.values()].some(({ marks }) => marks.length),
                        onPress() {
                          setSummary(!hasSummary);
                          return true;
                        },
                      },
                    ],
                  },
                ])
              }
            />
          )}
          aside={({ sheets, page: current, setPage: show }) =>
            pdf.pages.length > 1 ? (
              <PagesDrawer pdf={pdf} sheets={sheets} page={current} onSelect={show} />
            ) : null
          }
          save={write}
          onGiveUp={dropEmpty}
        />
      ) : (
        <Opening title={filename} onLeave={leave} />
      )}
      {prompt}
    </>
  );
}
