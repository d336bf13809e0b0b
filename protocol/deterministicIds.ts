/** Ids for nodes of which a person has exactly one of a kind: every device gives them the same. */
import { InternalError } from '../core/errors';
import { ClientVantleTypes } from './vantle';

interface Wanted {
  entityType: string;
  userID: number;
  leadingSegments?: readonly { parts: readonly number[] }[];
}

export class DeterministicIdGenerator {
  private readonly numbers: Readonly<Record<string, number>>;

  /** Node type name to the number of that entity on the real-time channel. */
  constructor(numbers: Readonly<Record<string, number>>) {
    this.numbers = numbers;
  }
  createId({ entityType, userID, leadingSegments = [] }: Wanted): string {
    const number = this.numbers[entityType];
    if (number === undefined) throw new InternalError(`${entityType} has no deterministic ids`);
    return ['det', number, userID, ...leadingSegments.map(({ parts }) => parts.join('.'))].join('-');
  }
  isDeterministicId(id: string): boolean {
    const number = /^det-(\d+)-\d+(?:-\d+(?:\.\d+)*)*$/.exec(id)?.[1];
    return number !== undefined && Object.values(this.numbers).includes(Number(number));
  }
}

const { EntityType } = ClientVantleTypes;
export const DefaultDeterministicIdGenerator = new DeterministicIdGenerator({
  Note: EntityType.NOTE,
  Notebook: EntityType.NOTEBOOK,
  Workspace: EntityType.WORKSPACE,
  Attachment: EntityType.ATTACHMENT,
  Tag: EntityType.TAG,
  SavedSearch: EntityType.SAVED_SEARCH,
  Shortcut: EntityType.SHORTCUT,
  Board: EntityType.BOARD,
  Widget: EntityType.WIDGET,
});
