import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { keyOf, Mask, normaliseFetch, Player, type RecordedCall, seal } from '#packages/recording'
import { writeCalls, writeFlow } from '#packages/recording/src/folder/flow-files.ts'
import { maskedFetch } from '#packages/recording/src/mask/masked-fetch.ts'

/*
 * What a recording adds to the day that it keeps: a judge’s request of 50 kB made ready and keyed,
 * beside reading and writing its JSON; a streamed answer of 1 MB through a mask of 1,000 rows, beside
 * the same without; and a recording of 10,000 calls opened, beside reading and parsing it.
 */

const home = mkdtempSync(join(tmpdir(), 'tessary-bench-'))

const PROSE = 'Each of them was read aloud, and the one who had asked went home early.\n'
const words = 'Ada wrote run-mfx2k9qa4f09c1 at 2027-01-01 13:22, and nobody answered. '
const body = JSON.stringify({
  model: 'org/tiny',
  messages: Array.from({ length: 70 }, () => ({ role: 'user', content: words + PROSE.repeat(9) })),
})
const options = { home, secrets: ['a-key-of-somebody', 'another-key'] }
await compare(
  `a request of ${Math.round(body.length / 1000)} kB`,
  () => JSON.stringify(JSON.parse(body)),
  async () => {
    const init = { method: 'POST', body, headers: { 'content-type': 'application/json' } }
    keyOf(await normaliseFetch('https://openrouter.ai/api/v1/chat', init, options))
  },
)

const rows = Array.from({ length: 1000 }, (_, n) => ({
  kind: 'value' as const,
  real: [`person-${n}-real`],
  demo: [`person-${n}-demo`],
}))
const mask = new Mask({ rows })
const lines = Array.from({ length: 5000 }, (_, n) => `data: {"text":"${words.repeat(2)}${n}"}\n\n`)
const headers = { 'content-type': 'text/event-stream' }
const stream = async () => {
  const pieces = new ReadableStream<Uint8Array<ArrayBuffer>>({
    start(reader) {
      for (const line of lines) reader.enqueue(Buffer.from(line))
      reader.close()
    },
  })
  return new Response(pieces, { headers })
}
const read = async (fetch: typeof globalThis.fetch) => {
  const answer = await fetch('https://openrouter.ai/')
  await answer.text()
}
await compare(
  'a streamed answer of 1 MB through a mask',
  () => read(stream),
  () => read(maskedFetch(stream, mask)),
)

const calls = Array.from({ length: 10_000 }, (_, n): RecordedCall => {
  const request = { method: 'GET', host: 'example.com', path: `/${n}` }
  const answer = { status: 200, body: words }
  const place = { n, turn: 1, at: n, took: 1 }
  return { ...place, seam: 'fetch', who: 'example', account: null, request, key: '', answer }
})
writeCalls(home, calls)
writeFlow(home, {
  flow: 'bench',
  started: 0,
  ended: 10_000,
  clock: 0,
  ids: 'bench',
  seams: {},
  mask: null,
  cost: {},
  calls: calls.length,
  hot: null,
})
seal(home)
await compare(
  'a recording of 10,000 calls',
  () => {
    const text = readFileSync(join(home, 'calls.jsonl'), 'utf8')
    for (const line of text.split('\n')) if (line) JSON.parse(line)
  },
  () => new Player({ dir: home, home }),
)
rmSync(home, { recursive: true })

/** In turn, so that a busy machine slows down both. */
async function compare(what: string, floor: () => unknown, work: () => unknown) {
  const floors: number[] = []
  const times: number[] = []
  for (let time = 0; time < 31; time++) {
    floors.push(await msOf(floor))
    times.push(await msOf(work))
  }
  const [least, ms] = [median(floors), median(times)]
  console.log(`${what}: ${ms.toFixed(1)} ms, ${(ms / least).toFixed(1)} times its floor`)
}

async function msOf(work: () => unknown): Promise<number> {
  const from = performance.now()
  await work()
  return performance.now() - from
}

function median(times: number[]): number {
  return times.toSorted((a, b) => a - b)[Math.floor(times.length / 2)] ?? 0
}
