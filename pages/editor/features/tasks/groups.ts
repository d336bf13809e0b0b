import type { Node as PMNode } from 'prosemirror-model';
import { uuid } from '../../../../core/ids';
import { lexoRank } from '../../../../core/ranks';
import { limitAccents } from '../../../../core/words';
import { taskGroupBlock } from '../../../../qdml';
import type { NoteTask, NoteTaskGroup } from '../../protocol';
import { N, schema } from '../../schema';

/** The fields of a task, except its id and its text. `written`: that text, if its line shows fewer accents. */
export type TaskData = Omit<NoteTask, 'noteLevelID' | 'label'> & { written?: string };

const newData: TaskData = { status: 'open', sortWeight: '' };

export function taskNode({ noteLevelID: id, label, ...data }: NoteTask): PMNode {
  const shown = limitAccents(label);
  const all: TaskData = shown === label ? data : { ...data, written: label };
  return N.task.create({ id, data: all }, shown ? schema.text(shown) : null);
}
export const newTask = (label = ''): PMNode => taskNode({ ...newData, noteLevelID: uuid(), label });

export function taskOf({ attrs, textContent }: PMNode): NoteTask {
  const { written, ...data } = attrs.data as TaskData;
  const isAsWritten = written !== undefined && limitAccents(written) === textContent;
  return { ...data, noteLevelID: attrs.id, label: isAsWritten ? written : textContent };
}

/** A group always has at least one line, to write in. */
export const groupNode = (id: string, source: string, tasks: readonly PMNode[]): PMNode =>
  N.task_group.create({ id, source }, tasks.length ? tasks : newTask());
export function newGroup(): PMNode {
  const id = uuid();
  return groupNode(id, taskGroupBlock(id), []);
}

/** Tasks with equal weights are sorted by id, so that all devices show the same order. */
const byWeight = (a: NoteTask, b: NoteTask) =>
  a.sortWeight < b.sortWeight || (a.sortWeight === b.sortWeight && a.noteLevelID < b.noteLevelID) ? -1 : 1;
export const tasksOf = ({ children }: NoteTaskGroup): PMNode[] => [...children].sort(byWeight).map(taskNode);

export function groupsIn(doc: PMNode): { node: PMNode; pos: number }[] {
  const found: { node: PMNode; pos: number }[] = [];
  doc.descendants((node, pos) => {
    if (node.type === N.task_group) found.push({ node, pos });
    return node.type !== N.task_group && !node.isTextblock;
  });
  return found;
}

/** All weights have seven digits, so they are in the same order as texts and as numbers. */
const FIRST_GROUP = 1_000_001;
/** The groups as the data layer keeps them. */
export const dataOf = (groups: readonly PMNode[]): NoteTaskGroup[] =>
  groups.map((group, i) => ({
    noteLevelID: group.attrs.id,
    sortWeight: String(FIRST_GROUP + i),
    children: group.content.content.map(taskOf),
  }));

interface Place {
  id: string;
  weight: string;
}
/** Makes the weights ascend. Those that fit already stay, even equal ones that two devices have chosen at the same time. */
export function risingWeights(places: readonly Place[]): string[] {
  const result: string[] = [];
  let last: Place = { id: '', weight: '' };
  for (const [i, { id, weight }] of places.entries()) {
    const fits = weight > last.weight || (weight !== '' && weight === last.weight && id > last.id);
    const next = places.slice(i + 1).find((one) => one.weight > last.weight)?.weight ?? '';
    last = { id, weight: fits ? weight : lexoRank(last.weight, next) };
    result.push(last.weight);
  }
  return result;
}
