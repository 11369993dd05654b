import assert from 'node:assert/strict'
import { test } from 'node:test'
import { fetchWithin, withBody } from './read-text.ts'

const MB = new Uint8Array(1_000_000).fill(120)

/** Answers with this many megabytes, and counts those that were asked for. */
function service(megabytes: number) {
  const sent = { megabytes: 0 }
  const fetch = fetchWithin(async () => {
    const body = new ReadableStream<Uint8Array>({
      pull(out) {
        if (sent.megabytes === megabytes) out.close()
        else {
          sent.megabytes++
          out.enqueue(MB)
        }
      },
    })
    return new Response(body)
  })
  return { sent, answer: () => fetch('http://service.test/') }
}

for (const [way, read] of [
  ['text', (answer) => answer.text()],
  ['JSON', (answer) => answer.json()],
  ['bytes', (answer) => answer.bytes()],
  ['a clone', (answer) => answer.clone().text()],
  ['another body', (answer) => withBody(answer, answer.body as ReadableStream).text()],
] as [string, (answer: Response) => Promise<unknown>][]) {
  test(`an answer without an end is left, read as ${way}`, { timeout: 20_000 }, async () => {
    const { sent, answer } = service(200)
    await assert.rejects(read(await answer()), /longer than 50 million bytes/)
    assert.ok(sent.megabytes < 60, `${sent.megabytes} MB were read`)
  })
}

test('a download has no such limit', async () => {
  let bytes = 0
  for await (const piece of (await service(60).answer()).body ?? []) bytes += piece.length
  assert.equal(bytes, 60_000_000)
})

test('other answers read as they always do', async () => {
  const fetch = fetchWithin(async () => new Response('\uFEFF{"tea":"緑茶"}'))
  const answer = await fetch('http://service.test/')
  assert.deepEqual(await answer.clone().json(), { tea: '緑茶' })
  assert.equal(Buffer.from(await answer.clone().arrayBuffer()).toString(), '\uFEFF{"tea":"緑茶"}')
  assert.equal(await answer.text(), '{"tea":"緑茶"}')
  await assert.rejects(answer.text(), TypeError)
})
