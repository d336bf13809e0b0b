/*
 * Runs the client against a fake worker that records each request and lets the test send answers
 * and updates by hand. A `Teller` plays the data layer's side: it turns each changed list into an
 * update, which the test delivers early, drops or delivers in order. Two observers follow the same
 * document, and one of them throws.
 */
import { expect, test } from 'vitest';
import type { Answer, Envelope } from '../../../protocol/bridge';
import { Teller, type Update } from '../../../protocol/updates';
import { connector, gql, observeV2 } from './client';
import { VelloraWorkerIPC } from './ipc';

const titles = Array.from({ length: 50 }, (_, i) => `Note ${i}`);
const answerOf = (labels: readonly string[]): Answer => ({
  data: { Tags: { list: labels.map((label, id) => ({ id, label })) } },
  isStale: false,
});

test('a list is right when an update overtakes the first answer, when one is lost, and when a screen fails on them', async () => {
  const asked: Envelope['message'][] = [];
  let receive: (text: string) => void = () => {};
  const worker = {
    onMessage: (listener: typeof receive) => {
      receive = listener;
    },
    async postMessage(text: string) {
      asked.push((JSON.parse(text) as Envelope).message);
    },
  };
  connector.init(new VelloraWorkerIPC(worker as never, 'test'));
  const send = (message: object) => receive(JSON.stringify({ sender: 'test', message }));
  const settled = () => new Promise((done) => setTimeout(done, 0));
  // The latest request counts, so after the client asks again, `push` and `reply` use the new
  // watcher and id.
  const lastQuestion = () => asked.findLast(({ action }) => action === 'GET_DATA')!;
  const push = (newData: Update) => {
    const { watcherGuid } = lastQuestion().data as { watcherGuid: string };
    send({ action: 'WATCHER_UPDATE', data: { watcherGuid, newData } });
  };
  const reply = async (answer: Answer) => {
    send({ action: 'GET_DATA', id: lastQuestion().id, result: answer });
    await settled();
  };
  const tags = gql('{ Tags { list { id label } } }');
  const stopFailing = observeV2(tags)(({ loading }) => {
    if (!loading) throw new Error('A fault of one screen');
  });
  let shown: (string | null | undefined)[] = [];
  const stop = observeV2(tags)(({ data }) => {
    shown = data?.map(({ label }) => label) ?? [];
  });
  await settled();

  let labels = titles;
  let teller = new Teller();
  const change = (at: number, label: string) => {
    // `with` copies the array, so `titles` keeps the original labels for later comparisons.
    labels = labels.with(at, label);
    return teller.next(answerOf(labels))!.update;
  };
  teller.start(answerOf(labels));
  push(change(1, 'Early'));
  await reply(answerOf(titles));
  expect(shown).toEqual(labels);

  // The teller moves on but nothing is sent, so the update for index 3 arrives with a gap before
  // it. The list must then stay at its last complete state, with only index 1 changed, until a new
  // answer comes.
  change(2, 'Lost');
  push(change(3, 'Later'));
  await settled();
  expect(shown).toEqual(titles.with(1, 'Early'));
  teller = new Teller();
  teller.start(answerOf(labels));
  await reply(answerOf(labels));
  expect(shown).toEqual(labels);
  push(change(4, 'Last'));
  expect(shown).toEqual(labels);
  // Both observers share one request; the second `GET_DATA` comes from the gap. This is checked
  // before the observers stop, so their own ending can't add to the list.
  expect(asked.map(({ action }) => action)).toEqual(['GET_DATA', 'UNSUBSCRIBE', 'GET_DATA']);
  stopFailing();
  stop();
});
