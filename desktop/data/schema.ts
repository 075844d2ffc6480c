import type { DatabaseSync } from 'node:sqlite'

/** The layout that this program reads and writes, kept in SQLite's `user_version`. */
export const SCHEMA = 2

/** Brings a file of any earlier layout to the present one. Runs inside a transaction. */
export function updateLayout(connection: DatabaseSync) {
  if (readLayout(connection) < 2) toLayout2(connection)
}

export function readLayout(connection: DatabaseSync) {
  return Number(connection.prepare('pragma user_version').get()?.user_version)
}

// A released step is never edited: a new layout gets a step of its own.

/** Records get places of their own; the first layout kept them ordered by key, in a table without row numbers. */
function toLayout2(connection: DatabaseSync) {
  const first = connection.prepare(`select 1 from pragma_table_list('rec') where schema = 'main' and wr = 1`).get()
  if (first) connection.exec('alter table rec rename to first_rec')
  connection.exec(`
    create table if not exists rec (
      n integer primary key,
      store text not null,
      coll text not null,
      key text not null,
      data text not null,
      role text,
      w text,
      unique (store, coll, key)
    );
    create table if not exists meta (
      store text primary key,
      json text not null,
      ver integer not null default 0
    ) without rowid;
    create table if not exists seq (store text primary key, ver integer not null) without rowid;
    create table if not exists kv (k text primary key, v text not null) without rowid;
    create table if not exists lan_rec (
      n integer primary key,
      st text not null,
      id text not null,
      json text not null,
      role text,
      uid text,
      t integer,
      sig text,
      sigdev text,
      author text,
      fp text,
      unique (st, id)
    );
    create table if not exists lan_net (
      n integer primary key,
      st text not null,
      id text not null,
      rec text not null,
      t integer,
      unique (st, id)
    );
  `)
  if (first) {
    connection.exec(`
      insert into rec (store, coll, key, data, role, w)
        select store, coll, key, data, role, w from first_rec order by store, coll, key;
      drop table first_rec;
    `)
  }
  connection.exec('pragma user_version = 2')
}
