import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { defineStorage, openStore, rows } from '#packages/store'

/*
 * What the store costs beyond what it stands on: its rows against prepared statements on bare
 * SQLite, and an index made anew from 50,000 files against reading those files.
 */

const ROWS = 20_000
const FILES = 50_000
const ROUNDS = 7

interface Note {
  id: string
  app: string
  at: number
  text: string
}

const declaration = defineStorage({
  id: 'notes',
  kind: 'extension',
  work: ['Notes'],
  stamp: { folders: 1 },
  index: { notes: rows<Note>('app', 'at') },
  data: { note_drafts: rows<Note>('app', 'at') },
  rebuild({ files, index }) {
    const folder = files.work('Notes')
    for (const key of folder.walk()) index.notes.put(folder.readJson(key) as Note)
  },
})

const folder = mkdtempSync(join(tmpdir(), 'bench-store-'))
try {
  compareRows()
  compareRebuild()
} finally {
  rmSync(folder, { recursive: true })
}

function compareRows() {
  const store = openStore({ home: join(folder, 'rows') })
  const drafts = store.open(declaration).data.note_drafts
  const bare = bareTable(join(folder, 'bare.db'))
  const notes = Array.from({ length: ROWS }, (_, n) => noteOf(n))
  const { put, get, find } = bare

  report('put', perRow(notes, put), perRow(notes, drafts.put))
  report(
    'get',
    perRow(notes, get),
    perRow(notes, ({ id }) => drafts.get(id)),
  )
  report(
    'find 10 rows',
    perRow(notes, ({ at }) => find(at)),
    perRow(notes, ({ at }) => drafts.find('at >= ?', [at], 'at', 10)),
  )
  bare.close()
  store.close()
}

/** The least that keeps the same rows: three statements, prepared once. */
function bareTable(file: string) {
  const database = new DatabaseSync(file)
  database.exec(`
    pragma journal_mode = wal; pragma synchronous = normal;
    create table notes (id text primary key, app text, at text, json text not null);
    create index notes_app on notes (app); create index notes_at on notes (at)`)
  const upsert = database.prepare(
    `insert into notes values (?, ?, ?, ?) on conflict (id)
     do update set app = excluded.app, at = excluded.at, json = excluded.json`,
  )
  const one = database.prepare('select json from notes where id = ?')
  const some = database.prepare('select json from notes where at >= ? order by at limit 10')
  return {
    put: (note: Note) => upsert.run(note.id, note.app, `${note.at}`, JSON.stringify(note)),
    get: ({ id }: Note) => JSON.parse(String(one.get(id)?.json)),
    find: (at: number) => some.all(`${at}`).map(({ json }) => JSON.parse(String(json))),
    close: () => database.close(),
  }
}

function compareRebuild() {
  const home = join(folder, 'files')
  const notes = join(home, 'work/Notes')
  for (let n = 0; n < FILES; n++) {
    const inner = join(notes, `${n % 100}`)
    if (n < 100) mkdirSync(inner, { recursive: true })
    writeFileSync(join(inner, `${n}.json`), JSON.stringify(noteOf(n), null, 2))
  }
  const read = median(3, () => {
    for (const inner of readdirSync(notes)) {
      for (const name of readdirSync(join(notes, inner))) {
        JSON.parse(readFileSync(join(notes, inner, name), 'utf8'))
      }
    }
  })
  const rebuilt = median(3, () => {
    rmSync(join(home, 'index.db'), { force: true })
    startOn(home)
  })
  report(`index of ${FILES} files`, read, rebuilt)
  report(
    'the next start',
    read,
    median(3, () => startOn(home)),
  )
}

function startOn(home: string) {
  const store = openStore({ home })
  store.open(declaration)
  store.close()
}

function noteOf(n: number): Note {
  return {
    id: `note-${n}`,
    app: ['lab', 'chat'][n % 2] ?? '',
    at: 1.7e12 + n,
    text: 'word '.repeat(60),
  }
}

function perRow(notes: Note[], work: (note: Note) => unknown) {
  return median(ROUNDS, () => notes.forEach((note) => void work(note))) / notes.length
}

/** In milliseconds. */
function median(rounds: number, work: () => void) {
  const times = Array.from({ length: rounds }, () => {
    const from = performance.now()
    work()
    return performance.now() - from
  })
  return times.sort((a, b) => a - b)[rounds >> 1] ?? Number.NaN
}

function report(what: string, floor: number, measured: number) {
  const [ratio, ms] = [(measured / floor).toFixed(2), (n: number) => n.toPrecision(3)]
  console.log(`${what.padEnd(24)} ${ms(measured)} ms, ${ratio} times its floor of ${ms(floor)} ms`)
}
