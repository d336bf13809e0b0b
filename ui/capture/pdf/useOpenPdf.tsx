import { type ReactNode, useEffect, useState } from 'react';
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { type OpenPDF, PDFPasswordError } from '../../../host/types';
import { textsOf } from '../../i18n';
import { host, showAlert, TextInputModal, useLatest } from '../../kit';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

/** Waits until the keyboard of the prompt is closed. */
const ALERT_DELAY_MS = 400;

interface Options {
  path: string;
  /** Settles when the file is there. */
  arrival?: Promise<void> | undefined;
  /** Called if the user doesn't know the password, or if the file isn't a PDF. */
  onGiveUp(): void;
  onError(error: Error): void;
}
/** Opens a PDF, and asks for its password if it has one. Draw `prompt` over the screen. */
export function useOpenPdf({ path, arrival, ...handlers }: Options): {
  pdf: OpenPDF | undefined;
  prompt: ReactNode;
} {
  const [pdf, setPdf] = useState<OpenPDF>();
  const [password, setPassword] = useState<string>();
  const [attempt, setAttempt] = useState(0);
  const [isAsking, setAsking] = useState(false);
  const latest = useLatest(handlers);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same password may be tried twice
  useEffect(() => {
    let isOver = false;
    let opened: OpenPDF | undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const refuse = () => {
      const again = { text: text('pdfViewerPasswordOK'), onPress: () => setAsking(true) };
      showAlert(text('pdfViewerBadPasswordTitle'), text('pdfViewerBadPasswordMessage'), [again]);
    };
    Promise.resolve(arrival)
      .then(() => host().pdfs.open(path, password))
      .then(
        (file) => {
          opened = file;
          if (isOver) file.close();
          else setPdf(file);
        },
        (error) => {
          if (isOver) return;
          const isProtected = error instanceof PDFPasswordError;
          if (isProtected && password !== undefined) {
            timer = setTimeout(refuse, ALERT_DELAY_MS);
            return;
          }
          logger.error('PDF Viewer error:', toError(error));
          if (isProtected) setAsking(true);
          else latest.current.onError(toError(error));
        },
      );
    return () => {
      isOver = true;
      clearTimeout(timer);
      opened?.close();
    };
  }, [path, attempt]);
  const prompt = (
    <TextInputModal
      isVisible={isAsking}
      title={text('pdfViewerPasswordTitle')}
      isPasswordInput
      textInputProps={{ placeholder: text('pdfViewerPasswordPlaceholder') }}
      cancelText={text('pdfViewerPasswordCancel')}
      submitText={text('pdfViewerPasswordOK')}
      onCloseDialog={() => {
        setAsking(false);
        latest.current.onGiveUp();
      }}
      onSubmitInput={(entered) => {
        setAsking(false);
        setPassword(entered);
        setAttempt(attempt + 1);
      }}
    />
  );
  return { pdf, prompt };
}
