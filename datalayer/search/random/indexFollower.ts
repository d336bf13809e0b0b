/** Tests the search index with random events: it must always find what is in the graph, and nothing else. */
import { createLogger } from '../../../core/logger';
import { createTraceContext } from '../../../core/trace';
import { memoryFiles } from '../../../host/fake/files';
import { inProcessSearch } from '../../../host/fake/search';
import type { NativeSearchEngine } from '../../../host/types';
import { qdmlToPlainText } from '../../../qdml';
import type { GraphStore } from '../../engine/graph/store';
import type { Following } from '../../engine/random';
import { QDDocumentType } from '../engine/fields';
import { QDSearchEngineNative } from '../engine/qdSearchEngine';
import { SearchProcessor } from '../indexing/processor';
import { SearchStorageChangeReceiver } from '../indexing/receivers';

/**
 * Goes to the processor when it is made and again as personalUserID in each run, so that both
 * speak of the same user.
 */
const USER = 7;
const trc = createTraceContext('search');
/**
 * Makes one quoted phrase of a label, with the quotes inside it escaped: a "b" c becomes "a \"b\"
 * c".
 */
const quote = (text: string) => `"${text.replaceAll('"', '\\"')}"`;

/**
 * Keeps a search index beside a graph store and compares the two in check(). One instance stands
 * for one life of the app: onKill() keeps the files of the index, and the next instance, given
 * this one as `last`, goes on from them.
 */
export class IndexFollower implements Following {
  private readonly store: GraphStore;
  private readonly files = memoryFiles();
  private readonly engine: QDSearchEngineNative;
  private readonly processor: SearchProcessor;
  /**
   * The index files as they were at the kill. Null until onKill() has run, and then the next
   * follower starts with no files.
   */
  private left: ReadonlyMap<string, Uint8Array> | null = null;

  constructor(
    store: GraphStore,
    last: IndexFollower | null,
    wrap: (native: NativeSearchEngine) => NativeSearchEngine = (native) => native,
  ) {
    this.store = store;
    // The files must be in place before the engine is built on them in the next statement.
    for (const [path, bytes] of last?.left ?? []) this.files.all.set(path, bytes);
    this.engine = new QDSearchEngineNative(wrap(inProcessSearch(this.files)), createLogger('search'));
    this.processor = new SearchProcessor({
      userID: USER,
      graph: store.combined,
      tellChanges: () => store.journal.tellAll(),
      storage: () => store.keyValues,
      engine: this.engine,
      folderOf: () => 'index',
      maxFlushInterval: 0,
    });
    // The receiver needs the finished processor, so it is added last.
    store.addChangeHandler(new SearchStorageChangeReceiver(this.processor));
  }

  /**
   * The copy is taken before stop(), so files that stopping might add or replace don't reach the
   * next follower. Only the map is copied: the byte arrays in it are shared.
   */
  onKill(): void {
    this.left = new Map(this.files.all);
    this.processor.stop();
  }

  /**
   * Runs the processor until the index has everything. Both conditions count: a run that reports
   * nothing more to do ends the loop only once the initial indexation is finished too.
   */
  private async catchUp(): Promise<void> {
    const { signal } = new AbortController();
    const params = { personalUserID: USER, yieldCheck: Promise.resolve(), signal };
    const run = () => this.processor.process(trc, { emitEvent() {} }, params);
    // The first run only prepares the next ones. A search may come at the same time.
    const [canAnswer] = await Promise.all([this.processor.prepareSearch(trc), run()]);
    if (!canAnswer) throw new Error('The index is not ready for a search');
    while ((await run()) || !this.processor.isInitialIndexationFinished());
  }

  /**
   * Works in two halves. Each living note must be found by its own title, words, notebook and
   * tags, which shows that its document is up to date. Then the ids in the index must equal those
   * in the graph, which shows that nothing superfluous is left.
   */
  async check(): Promise<void> {
    await this.catchUp();
    const { combined } = this.store;
    const found = async (text: string) =>
      (await this.engine.search(text, { type: QDDocumentType.NOTE })).results.map(({ guid }) => guid);
    const expected: string[] = [];
    for (const { id } of this.store.rowsOf('Note').allRows()) {
      const node = (await combined.getNode(trc, null, { id, type: 'Note' }))!;
      // A deleted note isn't expected, so an index that still holds it fails in the last
      // comparison.
      if (node.NodeFields.deleted) continue;
      expected.push(id);
      const labelOf = async (ref: { id: string; type: string }) =>
        (await combined.getNode(trc, null, ref))?.label ?? '';
      const around: string[] = [];
      for (const { srcID, srcType } of Object.values(node.inputs.parent ?? {}))
        around.push(`notebook:${quote(await labelOf({ id: srcID, type: srcType }))}`);
      for (const { dstID, dstType } of Object.values(node.outputs.tags ?? {}))
        around.push(`tag:${quote(await labelOf({ id: dstID, type: dstType }))}`);
      const text = await combined.getNodeCachedField(trc, null, node, 'content.content');
      const words = qdmlToPlainText(String(text?.values['content.content'] ?? ''));
      // A note "A" with the words "b c" in the notebook "N" is asked for as: intitle:"A" b c
      // notebook:"N". Other notes may match as well, since only the presence of this id is
      // checked.
      const query = [`intitle:${quote(node.label)}`, words, ...around].join(' ');
      if (!(await found(query)).includes(id)) throw new Error(`${id} isn't found by ${query}`);
    }
    const all = (await this.engine.getAllIds(QDDocumentType.NOTE)).results.map(({ guid }) => guid);
    // Sorting makes the order irrelevant, but a duplicate still counts: a,a,b differs from a,b.
    if (all.sort().join() !== expected.sort().join())
      throw new Error(`The index has ${all} in place of ${expected}`);
  }
}
