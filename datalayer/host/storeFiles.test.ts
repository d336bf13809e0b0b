/*
 * Checks how StoreFiles puts a file aside that it can't use, and what the file that replaces it
 * takes over. Each test fills one database in an in-memory provider and then opens the same base
 * again through a new StoreFiles, as a restart would. Since the provider is what they share, its
 * file list shows whether the old file was deleted or kept. The callback given to open decides
 * whether a file counts as readable, and some tests also overwrite pages, change the layout
 * version or limit the space.
 */
import { expect, test } from 'vitest';
import { LogLevel, setLogLevel } from '../../core/logger';
import type { SqlDatabase } from '../../host/types';
import { memorySql } from '../../host/worker/sqlite';
import { ACCOUNT_LAYOUT } from '../engine/graph/layout';
import { StoreFiles } from './storeFiles';

setLogLevel(LogLevel.OFF);

const filesIn = (sql: ReturnType<typeof memorySql>) => new StoreFiles(sql, 'user-7', ACCOUNT_LAYOUT);
const asItIs = (db: SqlDatabase) => db;
const pendingIn = (db: SqlDatabase) =>
  db
    .prepare('select id from pending order by ord')
    .all()
    .map(([id]) => id);
const valuesIn = (db: SqlDatabase) => db.prepare('select count(*) from kv').first()![0];
/**
 * The text has 25,000 characters, and the number and two quotes come on top: long(3) has 25,003.
 */
const long = (n: number) => JSON.stringify('word '.repeat(5000) + n);

/** A file with pending changes, and with texts that take several pages each. */
async function written() {
  const sql = memorySql();
  const { store: db } = await filesIn(sql).open(asItIs);
  for (let i = 1; i <= 9; i++) {
    // Ids count down while ord counts up: i = 1 stores "change 9" with ord 1. Rows copied in the
    // order of their ids would therefore be noticed.
    db.prepare('insert into pending values(?, ?, ?)').run([`change ${10 - i}`, i, long(i)]);
    db.prepare("insert into kv values('Draft', ?, ?)").run([`key ${i}`, long(i)]);
  }
  db.prepare("insert into custom values('Other', 'key', '1')").run();
  return { sql, db };
}
/** Overwrites the pages of a table, or one of the pages to which its long texts extend. */
async function damage({ sql, db }: Awaited<ReturnType<typeof written>>, name: string, kind: string) {
  const pages = db
    .prepare('select pageno from dbstat where name = ? and pagetype = ? order by pageno')
    .all([name, kind]);
  const size = db.prepare('pragma page_size').first()![0] as number;
  const bytes = db.export();
  // An overflow page belongs to a single row, so damaging one of them costs one text of the nine.
  // For other kinds the whole set of pages is overwritten, and with the leaves every row of the
  // table is lost.
  const chosen = kind === 'overflow' ? pages.slice(7, 8) : pages;
  expect(chosen).not.toEqual([]);
  // SQLite counts pages from 1. With a page size of 4096, page 3 covers the bytes from 8192 up to,
  // but not including, 12288.
  for (const [page] of chosen) bytes.fill(0xab, ((page as number) - 1) * size, (page as number) * size);
  await sql.import('user-7.db', bytes);
}
const unreadable = (): never => {
  throw new Error('This row makes no sense');
};
/** Pretends that the first file's content can't be read, as when its nodes are damaged. */
const exceptFirst = () => {
  let count = 0;
  // The first call throws, which open treats as damage and answers with a new file without trying
  // again. The second call, for that new file, gets its database.
  return (db: SqlDatabase) => (count++ ? db : unreadable());
};

test('what this device alone has moves to the new file, in its order and once', async () => {
  const { sql } = await written();
  const { store, rescued } = await filesIn(sql).open(exceptFirst());
  expect(rescued).toBe('whole');
  // A file that was copied whole is removed, so only its successor is left.
  expect(await sql.list()).toEqual(['user-7.2.db']);
  expect(pendingIn(store)).toEqual([9, 8, 7, 6, 5, 4, 3, 2, 1].map((n) => `change ${n}`));
  expect(valuesIn(store)).toBe(9);
  expect(store.prepare('select count(*) from custom').first()).toEqual([0]);
});

test.each([
  ['a text of a change', 'pending', 'overflow', 8, 9],
  ['a text of the journal', 'kv', 'overflow', 9, 8],
  ['the journal', 'kv', 'leaf', 9, 0],
  ['the waiting changes', 'pending', 'leaf', 0, 9],
])(
  '%s is damaged: everything else is taken over, and the old file is kept',
  async (_, table, kind, changes, values) => {
    const file = await written();
    await damage(file, table, kind);
    const { store, rescued } = await filesIn(file.sql).open(exceptFirst());
    expect([pendingIn(store).length, valuesIn(store)]).toEqual([changes, values]);
    expect(rescued).toBe('partial');
    // Changes that have been sent must not come back at the next start.
    store.exec('delete from pending');
    // The old file is read again at this start, because it was kept. Null shows that it brought
    // nothing new.
    const again = await filesIn(file.sql).open(asItIs);
    expect([pendingIn(again.store).length, again.rescued]).toEqual([0, null]);
    expect(await file.sql.list()).toEqual(['user-7.db', 'user-7.2.db']);
  },
);

test('what a newer version has written waits for it', async () => {
  const { sql, db } = await written();
  db.exec("update meta set value = '2' where key = 'layout'");
  // The layout error leads to a new file at once, without the pauses that other disk errors get.
  // The old file stays for a client that knows its layout.
  const older = await filesIn(sql).open(asItIs);
  expect([older.rescued, pendingIn(older.store)]).toEqual(['later', []]);
  older.store.prepare("insert into pending values('newest', 1, '1')").run();
  expect((await filesIn(sql).open(asItIs)).rescued).toBeNull();
  const newer = await new StoreFiles(sql, 'user-7', { ...ACCOUNT_LAYOUT, version: 2 }).open(asItIs);
  expect(newer.rescued).toBe('whole');
  expect(pendingIn(newer.store)).toHaveLength(10);
  // This row was stored with ord 1, just like "change 9", yet the nine older changes must come
  // before it.
  expect(pendingIn(newer.store).at(-1)).toBe('newest');
  expect(await sql.list()).toEqual(['user-7.2.db']);
});

test('without room for a new file the old one stays the one in use', async () => {
  const { sql } = await written();
  const open = sql.open;
  sql.open = async (name) => {
    const db = await open(name);
    // One page is too little for the tables of the new file, so laying it out fails. The limit
    // applies to this name alone, and the old file still opens normally.
    if (name === 'user-7.2.db') db.exec('pragma max_page_count=1');
    return db;
  };
  await expect(filesIn(sql).open(exceptFirst())).rejects.toMatchObject({ reason: 'full' });
  sql.open = open;
  // The failed replacement has been deleted, so the first file is again the newest and still has
  // its nine changes.
  expect(pendingIn((await filesIn(sql).open(asItIs)).store)).toHaveLength(9);
});
