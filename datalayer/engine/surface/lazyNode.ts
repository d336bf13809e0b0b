import type { IndexValue, NodeRecord, Ports, Watcher } from '../../contracts/graph';
import type { ViewReader } from '../graph/reader';
import type { Row, TypeRows } from '../graph/rows';

/**
 * A node in an answer. Fields that the list's index holds come from there, so a row of a list costs no read of the
 * node. The first other field reads it.
 */
export class LazyNode implements NodeRecord {
  readonly id: string;
  readonly type: string;
  private readonly reader: ViewReader;
  private readonly watcher: Watcher | null;
  private readonly rows: TypeRows | null;
  private readonly row: Row | null;
  private node: NodeRecord | null | undefined;

  constructor(
    reader: ViewReader,
    watcher: Watcher | null,
    ref: { id: string; type: string },
    rows: TypeRows | null = null,
    row: Row | null = null,
  ) {
    this.id = ref.id;
    this.type = ref.type;
    this.reader = reader;
    this.watcher = watcher;
    this.rows = rows;
    this.row = row;
  }

  /** The value that the index holds; undefined when it holds none. */
  indexed(field: string): IndexValue | undefined {
    return this.row && this.rows?.field(field) ? this.rows.value(this.row, field) : undefined;
  }
  private read(): NodeRecord | null {
    if (this.node === undefined) this.node = this.reader.read(this.watcher, this);
    return this.node;
  }
  get exists(): boolean {
    return this.row !== null || this.read() !== null;
  }
  get label(): string {
    return (this.indexed('label') as string | undefined) ?? this.read()?.label ?? '';
  }
  get version(): number {
    return this.read()?.version ?? 0;
  }
  get localChangeTimestamp(): number {
    return this.read()?.localChangeTimestamp ?? 0;
  }
  get owner(): number {
    return this.read()?.owner ?? 0;
  }
  get syncContexts(): string[] {
    return this.read()?.syncContexts ?? [];
  }
  get NodeFields(): Record<string, unknown> {
    return this.read()?.NodeFields ?? {};
  }
  get inputs(): Ports {
    return this.read()?.inputs ?? {};
  }
  get outputs(): Ports {
    return this.read()?.outputs ?? {};
  }
}
