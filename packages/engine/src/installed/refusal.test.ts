import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { Manifest, ManifestFunction } from '#packages/extension-sdk/src/types.ts'
import { KEPT_IDS, refusal } from './refusal.ts'

const IDENTITY = {
  id: 'notes',
  name: 'Notes',
  logo: '<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9" fill="none"><g><line x1="1" y1="1" x2="8" y2="8"/></g></svg>',
  what: 'Keeps notes',
  group: 'Writing',
  rail: 'hidden',
}

const LIST: ManifestFunction = {
  file: 'functions/list_notes.ts',
  name: 'notes.list_notes',
  tier: 'read',
  says: 'List notes',
  effect: ['reads'],
  input: { type: 'object' },
}

const ENGINE = {
  network: true,
  start: true,
  stop: true,
  routes: ['GET /', 'post /a-b/c_1'],
  others: [],
}
const OFFER = { item: 'note', label: 'A note', pick: 'list', list: LIST.name }

const whole = (more: Partial<Manifest> = {}): Manifest => ({
  identity: IDENTITY,
  storage: { own: ['kept/old'], work: ['Notes/Old', 'Notes'], cache: ['notes', 'notes-thumbs'] },
  engine: ENGINE,
  offers: [OFFER],
  functions: [LIST],
  ...more,
})
const identity = (more: object) => whole({ identity: { ...IDENTITY, ...more } })
const storage = (kept: Record<string, unknown>) => whole({ storage: kept })
const engine = (more: object) => whole({ engine: { ...ENGINE, ...more } })
const functions = (...more: Partial<ManifestFunction>[]) =>
  whole({ functions: more.map((row) => ({ ...LIST, ...row })) })
const offer = (more: object) => whole({ offers: [{ ...OFFER, ...more }] })

const whose = (id: string) =>
  ['lab', ...KEPT_IDS].includes(id) ? 'something the Tessary ships with' : undefined

const rows: [Manifest, string | undefined][] = [
  [whole(), undefined],
  [whole({ storage: null, engine: null, offers: null, functions: [] }), undefined],
  [
    identity({ id: 'Notes' }),
    'its extension.ts says its id is “Notes”, not the folder’s name “notes”',
  ],
  [identity({ what: ' ', group: '' }), 'its extension.ts has no what'],
  [
    identity({ rail: 'fixed' }),
    'it asks to be always on the rail; one you install can be pinned, never fixed',
  ],
  [identity({ rail: 'left' }), 'its rail is “left”'],
  [
    identity({ prefixes: ['studio'] }),
    'its extension.ts holds “prefixes”; it holds who it is and nothing else',
  ],
  [
    identity({ logo: '<path d="M0 0"/><text>x</text>' }),
    'its logo holds “text”; a logo is plain shapes (path, circle, rect, line…)',
  ],
  [
    identity({ logo: '<path d="M0 0" onclick="alert(1)"/>' }),
    'its logo holds “onclick”; a logo is plain shapes (path, circle, rect, line…)',
  ],
  [
    identity({ logo: '<svg viewBox="0 0 9 9" onload="alert(1)"><path d="M0 0"/></svg>' }),
    'its logo holds “onload”; a logo is plain shapes (path, circle, rect, line…)',
  ],
  [
    identity({ logo: '<svg/onload=alert(1)><path d="M0 0"/></svg>' }),
    'its logo is not plain shapes',
  ],
  [
    identity({ logo: `<svg viewBox='0 0 9 9" onload="alert(1)'><path d="M0 0"/></svg>` }),
    'its logo is not plain shapes',
  ],
  [identity({ logo: "<path d='M0 0'/>" }), 'its logo is not plain shapes'],
  [identity({ logo: '<path d="M0 0"/><!-- -->' }), 'its logo is not plain shapes'],
  [identity({ logo: '<g></g>' }), 'its logo draws nothing'],
  [identity({ name: 'The Lab' }), '“The Lab” is the name of something the Tessary ships with'],
  [
    storage({ data: {} }),
    'it asks for tables in the database (data: none named); an extension you install keeps files only',
  ],
  [
    storage({ index: { notes: {}, note_tags: {} } }),
    'it asks for tables in the database (index: notes, note_tags); an extension you install keeps files only',
  ],
  [
    storage({ apiKey: [] }),
    'it asks for the Keychain (apiKey); an extension you install never holds a key',
  ],
  [
    storage({ stamp: 'files' }),
    'its storage declares “stamp”; an extension you install declares own, work and cache folders only',
  ],
  [storage({ own: ['a', ''] }), "its storage's own is not a list of folder names"],
  [storage({ own: ['../a'] }), 'its own folder “../a” is not a plain folder name'],
  [storage({ own: ['UI/x'] }), 'its own folder “UI/x” has the name of a part of its code'],
  [
    storage({ work: ['Notes', 'Notes2'] }),
    'it asks for “Notes2” in Your work; it may have only “Notes” there, named as it is',
  ],
  [
    storage({ cache: ['notes2'] }),
    'it asks for “notes2” in the cache; it may have only “notes” or “notes-…” there',
  ],
  [
    engine({ others: ['signals'] }),
    'its engine declares “signals”; it may declare network, start, stop and routes',
  ],
  [engine({ routes: ['PUT /a'] }), 'its route “PUT /a” is not GET or POST and a path'],
  [engine({ routes: ['GET /../a'] }), 'its route “GET /../a” is not GET or POST and a path'],
  [
    functions({ name: 'studio.list_notes' }),
    'functions/list_notes.ts: “studio.list_notes” isn’t notes’s: a name starts with its owner’s id (notes.)',
  ],
  [functions({}, { file: 'functions/b.ts' }), 'functions/b.ts: notes.list_notes is declared twice'],
  [
    functions({ tier: 'tool' }),
    'notes.list_notes is of the “tool” tier; one you install has reads and actions only',
  ],
  [functions({ says: ' ' }), 'notes.list_notes doesn’t say what it does'],
  [
    functions({ effect: ['reads', 'spends'] }),
    'notes.list_notes spends; an extension you install can’t spend money',
  ],
  [
    functions({ effect: [] }),
    "notes.list_notes's effects are not of reads, makes, changes, deletes, sends, runs",
  ],
  [functions({ effect: ['reads', 'sends'] }), 'notes.list_notes is a read that reads and sends'],
  [functions({ input: null }), "notes.list_notes's input is not an object of fields"],
  [
    offer({ pick: 'files' }),
    'its offer “note” is picked as “files”; one you install offers a list, a search, a link or typed words',
  ],
  [
    offer({ reads: 'files.read' }),
    'its offer “note” reads files.read, which is not one of its functions',
  ],
  [
    offer({ pick: JSON.parse('['.repeat(50_000) + ']'.repeat(50_000)) }),
    'its offer “note” is picked as “”; one you install offers a list, a search, a link or typed words',
  ],
  [offer({ walk: true }), 'its offer “note” reaches past its own functions'],
]
for (const [manifest, line] of rows) {
  test(`refused: ${line ?? 'nothing'}`, () => assert.equal(refusal('notes', manifest, whose), line))
}

for (const [id, line] of [
  ['my-notes', 'its id “my-notes” is not lower letters and digits'],
  ['lab', '“lab” is the id of something the Tessary ships with'],
  ['npm', '“npm” is the id of something the Tessary ships with'],
] as const) {
  test(`refused: ${line}`, () => assert.equal(refusal(id, identity({ id }), whose), line))
}
