import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { extractResourceHashes, parseQdml, serializeQdml } from '../../qdml';
import type { NoteRecord } from '../library';
import { Service } from '../service';
import { demoAccount, seedDemo } from '.';

const folders: string[] = [];
afterAll(() => {
  for (const folder of folders) rmSync(folder, { recursive: true });
});
function seeded() {
  const dataDir = mkdtempSync(join(tmpdir(), 'demo-'));
  folders.push(dataDir);
  const service = new Service({ dataDir, now: () => Date.UTC(2031, 4, 6, 12) });
  seedDemo(service);
  const library = service.library(service.accounts.find(demoAccount.email)!.id);
  return { service, library, notes: [...library.table<NoteRecord>('note').values()] };
}

test('the demo account is the same at each first start, and whole', () => {
  const { service, library, notes } = seeded();
  expect(seeded().notes).toEqual(notes);
  expect(notes.filter((note) => !note.deleted).length).toBeGreaterThanOrEqual(40);
  for (const { content, resources, title, created, updated } of notes) {
    expect(`<qd-note>${serializeQdml(parseQdml(content).children)}</qd-note>`, title).toBe(content);
    expect(content, title).not.toMatch(/undefined|\*\*|^\s*- /m);
    expect(created).toBeLessThanOrEqual(updated);
    expect(new Set(resources.map((guid) => library.resource(guid).hash))).toEqual(
      new Set(extractResourceHashes(content)),
    );
    for (const guid of resources)
      expect(service.files.read(library.resource(guid).hash).length).toBe(library.resource(guid).size);
  }
  const before = library.meta.usn;
  seedDemo(service);
  expect(library.meta.usn).toBe(before);
}, 20_000);
