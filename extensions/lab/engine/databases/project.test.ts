import assert from 'node:assert/strict'
import { symlinkSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { test } from 'node:test'
import { find } from '#packages/os'
import { sendLine } from '../play/session/lines.ts'
import { labWith, put } from '../play/settings/test-lab.ts'
import { configOf } from './drizzle/config.ts'
import { definitionsIn } from './drizzle/definitions.ts'
import { fits } from './drizzle/schema-files.ts'
import { snapshotSchema } from './drizzle/snapshot-schema.ts'
import { readProject } from './project.ts'

const SCHEMA = `import { pgSchema, pgTable } from 'drizzle-orm/pg-core'
// export const users = pgTable('users', {})
export const users =
  pgTable('users', {
    id: serial('id').primaryKey(), // the (only key
    name: text('name').default(')'),
  })
const app = pgSchema('app')
export const late = app.table("late", {}); other.table('none', {})
`

const SNAPSHOT = {
  version: '7',
  tables: {
    'public.users': {
      name: 'users',
      schema: '',
      columns: {
        id: { name: 'id', type: 'serial', primaryKey: true, notNull: true },
        name: { name: 'name', type: 'text', primaryKey: false, notNull: false },
      },
      indexes: {
        by_name: { name: 'by_name', columns: [{ expression: 'name', isExpression: false }] },
      },
      uniqueConstraints: { one: { name: 'one', columns: ['name'] } },
    },
    'app.late': {
      name: 'late',
      schema: 'app',
      columns: { a: { name: 'a', type: 'int' }, b: { name: 'b', type: 'int' } },
      foreignKeys: {
        f: { name: 'f', tableTo: 'users', columnsFrom: ['a'], columnsTo: ['id'], onDelete: '' },
      },
      compositePrimaryKeys: { k: 'b,a;k' },
    },
  },
}

test('a snapshot’s tables are those of a database', () => {
  const [late, users] = snapshotSchema(SNAPSHOT)
  assert.deepEqual(late, {
    name: 'app.late',
    schema: 'app',
    columns: ['a', 'b'].map((name) => ({ name, type: 'int', primaryKey: false, notNull: false })),
    foreignKeys: [
      {
        name: 'f',
        tableFrom: 'app.late',
        columnsFrom: ['a'],
        tableTo: 'users',
        columnsTo: ['id'],
        onDelete: 'no action',
      },
    ],
    indexes: [],
    compositePrimaryKeys: [{ columns: ['b', 'a'] }],
  })
  assert.deepEqual(users?.indexes, [
    { name: 'by_name', columns: ['name'], isUnique: false },
    { name: 'one', columns: ['name'], isUnique: true },
  ])
  assert.throws(() => snapshotSchema({ ddl: [] }), { status: 422 })
})

test('tables are found where they are written', () => {
  const places = [...definitionsIn(SCHEMA)].map(([name, { lines }]) => [name, ...lines])
  assert.deepEqual(places, [
    ['users', 3, 7],
    ['app.late', 9, 9],
  ])
})

test('a config is read as text', () => {
  const config = `export default defineConfig({ // out: './old'
    migrations: { table: 'done', schema: 'log' }, schema: ['./a/**/*.ts', "b.ts"], dialect: 'postgresql' })`
  assert.deepEqual(configOf(config), {
    dialect: 'postgresql',
    schema: ['./a/**/*.ts', 'b.ts'],
    out: './drizzle',
    table: 'done',
    tableSchema: 'log',
  })
  const { out, schema } = configOf('{ "schema": "./s.ts", "out": "./m" }')
  assert.deepEqual({ out, schema }, { out: './m', schema: ['./s.ts'] })
})

for (const [path, pattern, isIn] of [
  ['/p/src/a/b.ts', '/p/src/**/*.ts', true],
  ['/p/src/b.ts', '/p/src/**/*.ts', true],
  ['/p/src/a/b.ts', '/p/src/*.ts', false],
  ['/p/src/b.tsx', '/p/src/*.ts', false],
  [`/${'a'.repeat(200)}`, `/${'**a'.repeat(60)}b`, false],
] as const) {
  test(`${path.slice(0, 20)} and ${pattern.slice(0, 20)}`, () =>
    assert.equal(fits(path, pattern), isIn))
}

test('a project is read from its files, and from none outside Documents', {
  timeout: 60_000,
}, (t) => {
  const cmd = find('sqlite3') ?? ''
  return labWith(t, { play: { sqlite: { cmd } } }, async (root) => {
    const app = 'documents/code/app'
    const write = (path: string, text: string) => put(root, `${app}/${path}`, text)
    write(
      'drizzle.config.ts',
      "export default { dialect: 'sqlite', schema: ['./src/**', '../../../secret.ts'] }",
    )
    write('package.json', '{ "devDependencies": { "drizzle-orm": "^0.44.1" } }')
    write('src/schema.ts', SCHEMA)
    write('src/types.d.ts', '')
    write('src/node_modules/x/index.ts', '')
    const entries = [
      { idx: 0, tag: '0000_first', when: 1_700_000_000_000 },
      { idx: 1, tag: '0001_next', when: 1_800_000_000_000 },
      { idx: 2, tag: '../../../../shelf' },
    ]
    write('drizzle/meta/_journal.json', JSON.stringify({ entries }))
    write('drizzle/0000_first.sql', 'select 1;')
    write('drizzle/0001_next.sql', 'select 2;')
    put(root, 'shelf.sql', 'secret')
    put(root, 'secret.ts', "pgTable('secret', {})")
    symlinkSync(join(root, 'secret.ts'), join(root, app, 'src/linked.ts'))

    const bare = await readProject(app)
    assert.equal(bare.schema, null)
    assert.match(bare.none ?? '', /, in drizzle\/meta, /)
    assert.match(bare.migrationsFrom, /^Open SQLite on its database/)

    write('drizzle/meta/0001_snapshot.json', '{')
    write('drizzle/meta/0002_snapshot.json', JSON.stringify(SNAPSHOT))
    utimesSync(join(root, app, 'src/schema.ts'), 1, 1)
    if (cmd) {
      const line = `create table __drizzle_migrations(hash, created_at); insert into __drizzle_migrations values ('?', 1700000000000);`
      await sendLine('sqlite', line, { wait: 10 })
    }
    const project = await readProject('code/app')
    assert.deepEqual(Object.keys(project.definitions), ['users', 'app.late'])
    assert.equal(project.stale, false)
    assert.equal(
      project.meta,
      'from schema.ts · Documents › code › app · drizzle-orm 0.44.1 · sqlite · 2 tables, 3 migrations',
    )
    assert.deepEqual(
      project.migrations.map(({ sql, state }) => [sql, state]),
      [
        ['select 1;', cmd ? 'in' : undefined],
        ['select 2;', cmd ? 'new' : undefined],
        ['', cmd ? 'new' : undefined],
      ],
    )
    await assert.rejects(readProject('../x'), { status: 400 })
    await assert.rejects(readProject('code'), { status: 404 })
  })
})
