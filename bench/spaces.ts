import { engine } from '#packages/engine'
import { type Source, spaceFiles, storage } from '#packages/spaces'

/*
 * What a space with 1,000 full sources costs to list and to search, against reading all its texts
 * once from the index.
 */

const SOURCES = 1_000
const ROUNDS = 5
const WORDS = ['river', 'stone', 'letter', 'garden', 'winter', 'table', 'signal', 'paper', 'harbor']

const e = engine({ memory: true, quiet: true, env: {} })
try {
  const files = spaceFiles(e.store.open(storage))
  files.spaces.put({ id: 'sp1', name: 'Library', topic: '', seed: 'x', made: 1, last: 1 })
  files.sources.batch(() => {
    for (let n = 0; n < SOURCES; n++) files.sources.put(sourceOf(n))
  })

  const floor = median(() => files.sources.all())
  report('list', floor, () => e.spaces.sources.list('sp1'))
  report('look, in one source', floor, () => e.spaces.look('sp1', 'the source500 of it'))
  report('look, in every source', floor, () => e.spaces.look('sp1', 'harbor letter'))
} finally {
  e.close()
}

function sourceOf(n: number): Source {
  const words = Array.from({ length: 6_000 }, (_, at) => WORDS[(at * (n + 7)) % WORDS.length])
  const text = `${words.join(' ').replace(/((?:\S+ ){60})/g, '$1\n\n')}source${n}`
  const id = `src${n}`
  const read = { state: 'read', at: n, refreshedAt: n } as const
  return { id, space: 'sp1', kind: 'note', ref: id, title: id, line: `Note “${id}”`, text, ...read }
}

function report(what: string, floor: number, work: () => unknown) {
  const ms = median(work)
  console.log(`${what}: ${ms.toFixed(0)} ms, ${(ms / floor).toFixed(2)} × reading the texts`)
}

function median(work: () => unknown): number {
  const times = Array.from({ length: ROUNDS }, () => {
    const start = performance.now()
    work()
    return performance.now() - start
  })
  return times.sort((one, other) => one - other)[Math.floor(ROUNDS / 2)] ?? 0
}
