import type { Change, Seen } from '../types/seen.ts'
import { EMPTY_SEEN } from './seen-of.ts'
import { wordsOf } from './words-of.ts'

const CODE = /\.(?:[mc]?[tj]s|[tj]sx)$/
/** What declares the routes and the reach; their own lines tell of a change there. */
const DECLARING = ['engine/index.ts', 'storage/index.ts']

type Difference = Pick<Change, 'did' | 'kind' | 'name'>

/** What changed between two reads, each thing once; `n` is the turn’s number. */
export function diffOf(before: Seen = EMPTY_SEEN, after: Seen, at: number, n: number): Change[] {
  const declared = after.reads ? declaredDifferences(before, after) : []
  const all = [
    ...declared,
    ...pageDifferences(before, after),
    ...codeDifferences(before, after, declared),
  ]
  return all.map(({ did, kind, name }, index) => ({
    key: `${at}-${n}-${index}-${kind}-${name}`,
    did,
    kind,
    name,
    words: wordsOf(did, { kind, name }),
    at,
    n,
  }))
}

function declaredDifferences(before: Seen, after: Seen): Difference[] {
  const functions = differences(before.fns, after.fns, (old, fn) => {
    return old.says !== fn.says || valueAt(before.files, old.file) !== valueAt(after.files, fn.file)
  })
  return [
    ...whoDifference(before.who, after.who),
    ...listDifferences('reach', before.reach, after.reach),
    ...functions.map(({ did, key }) => ({ did, kind: 'function' as const, name: key })),
    ...listDifferences('route', before.routes, after.routes),
  ]
}

function whoDifference(before: Seen['who'], after: Seen['who']): Difference[] {
  if (!after) return []
  const { name, line, logo } = after
  if (!before) return [{ did: 'made', kind: 'extension', name }]
  const same = before.name === name && before.line === line && before.logo === logo
  return same ? [] : [{ did: 'changed', kind: 'extension', name }]
}

function listDifferences(kind: 'reach' | 'route', before: string[], after: string[]): Difference[] {
  const fresh = after.filter((name) => !before.includes(name))
  const gone = before.filter((name) => !after.includes(name))
  return [
    ...fresh.map((name) => ({ did: 'made' as const, kind, name })),
    ...gone.map((name) => ({ did: 'out' as const, kind, name })),
  ]
}

function pageDifferences(before: Seen, after: Seen): Difference[] {
  const isChanged = (_old: string, _page: string, file: string) =>
    valueAt(before.files, file) !== valueAt(after.files, file)
  return differences(before.pages, after.pages, isChanged).map(({ did, value }) => ({
    did,
    kind: 'page',
    name: value,
  }))
}

/** Of the code that is neither who it is, nor a page, nor a function. */
function codeDifferences(before: Seen, after: Seen, declared: Difference[]): Difference[] {
  const toldAlready = new Set([
    'extension.ts',
    ...[before, after].flatMap(({ pages, fns }) => [
      ...Object.keys(pages),
      ...Object.values(fns).map(({ file }) => file),
    ]),
    ...(declared.some(({ kind }) => kind === 'route' || kind === 'reach') ? DECLARING : []),
  ])
  return differences(before.files, after.files, (old, print) => old !== print)
    .filter(({ key }) => CODE.test(key) && !key.startsWith('functions/') && !toldAlready.has(key))
    .map(({ did, key }) => ({ did, kind: 'file', name: key }))
}

interface Differing<Value> {
  did: Change['did']
  key: string
  /** Of what is gone, its last one. */
  value: Value
}

/** First what is there, in the order it has now, then what is gone. */
function differences<Value>(
  before: Record<string, Value>,
  after: Record<string, Value>,
  isChanged: (old: Value, value: Value, key: string) => boolean,
): Differing<Value>[] {
  const list: Differing<Value>[] = []
  for (const [key, value] of Object.entries(after)) {
    const old = valueAt(before, key)
    if (old === undefined) list.push({ did: 'made', key, value })
    else if (isChanged(old, value, key)) list.push({ did: 'changed', key, value })
  }
  for (const [key, value] of Object.entries(before)) {
    if (!Object.hasOwn(after, key)) list.push({ did: 'out', key, value })
  }
  return list
}

/** Keys are names of files: one may be "constructor". */
function valueAt<Value>(record: Record<string, Value>, key: string): Value | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined
}
