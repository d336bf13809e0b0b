/** What is typed into: the editor's page as in the app, its library alone, and the browser's own fields. */
/// <reference path="../host/web/virtual.d.ts" />

import html from 'virtual:editor-page';
import { baseKeymap } from 'prosemirror-commands';
import { history } from 'prosemirror-history';
import { keymap } from 'prosemirror-keymap';
import { DOMParser, Schema } from 'prosemirror-model';
import { EditorState } from 'prosemirror-state';
import { EditorView } from 'prosemirror-view';
import { linesOf } from '../tools/benchOpening';

const now = () => performance.timeOrigin + performance.now();

/** The page in its frame, driven over its port. Returns the time at which it was given the text: the app has an empty page ready. */
async function ownPage(body: string): Promise<number> {
  const { port1, port2 } = new MessageChannel();
  const frame = document.createElement('iframe');
  frame.sandbox.add('allow-scripts');
  frame.style.cssText = 'position:fixed;inset:0;width:100%;height:100%;border:0';
  let counter = 0;
  const answers = new Map<number, () => void>();
  const heard = new Map<string, () => void>();
  const next = (name: string) => new Promise<void>((resolve) => heard.set(name, resolve));
  const call = (fn: string, ...args: unknown[]) =>
    new Promise<void>((resolve) => {
      answers.set(++counter, resolve);
      port1.postMessage({ counter, fn, args });
    });
  port1.onmessage = ({ data }) => ('name' in data ? heard.get(data.name) : answers.get(data.counter))?.();
  const ready = next('ready');
  frame.onload = () => frame.contentWindow!.postMessage(null, '*', [port2]);
  frame.srcdoc = html;
  document.body.append(frame);
  await ready;
  const loaded = next('contentLoaded');
  const begun = now();
  await call('setup', { rte: { qdml: `<qd-note>${body}</qd-note>`, viewMode: false } });
  await loaded;
  await call('focus', 'notebody');
  return begun;
}

function libraryAlone(body: string): void {
  const schema = new Schema({
    nodes: {
      doc: { content: 'line+' },
      line: { content: 'text*', parseDOM: [{ tag: 'div' }], toDOM: () => ['div', 0] },
      text: {},
    },
    marks: { bold: { parseDOM: [{ tag: 'b' }], toDOM: () => ['b', 0] } },
  });
  const source = document.createElement('div');
  source.innerHTML = body;
  const doc = DOMParser.fromSchema(schema).parse(source);
  const plugins = [history(), keymap(baseKeymap)];
  new EditorView(document.body, { state: EditorState.create({ doc, plugins }) }).focus();
}

function bareField(body: string): void {
  const field = document.createElement('div');
  field.contentEditable = 'true';
  field.innerHTML = body;
  document.body.append(field);
  field.focus();
}

export type Field = 'quilldex' | 'prosemirror' | 'field';
/** Prepares a note of about `size` letters to type into. Returns the time at which it began with them. */
export async function write(kind: Field, size: number): Promise<number> {
  const body = linesOf(size);
  if (kind === 'quilldex') return ownPage(body);
  const begun = now();
  if (kind === 'prosemirror') libraryAlone(body);
  else bareField(body);
  return begun;
}
