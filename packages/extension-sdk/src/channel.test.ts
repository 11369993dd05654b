import assert from 'node:assert/strict'
import { duplexPair } from 'node:stream'
import { test } from 'node:test'
import { channel } from './channel.ts'

/** Two ends of a pipe; what one hears of the other, with an undefined that stands for no message. */
function ends(limits?: Parameters<typeof channel>[2]) {
  const [here, there] = duplexPair()
  const heard: unknown[] = []
  const closed = new Promise((resolve) => here.on('close', resolve))
  return { there, heard, closed, ...channel(here, (message) => heard.push(message), limits) }
}

for (const [what, pieces, expected] of [
  ['in pieces', ['{"a":', '1}\n[2]', '\n'], [{ a: 1 }, [2]]],
  ['with blank lines', ['1\n', '\n'.repeat(100_000), '2\n'], [1, undefined]],
  ['without end', ['1\n', '"', 'x'.repeat(20), '"\n2\n'], [1, undefined]],
] as const) {
  test(`messages that come ${what}`, async () => {
    const { there, heard, closed } = ends({ heard: 20 })
    for (const piece of pieces) there.write(piece)
    there.end()
    await closed
    assert.deepEqual(heard, expected)
  })
}

for (const [what, line] of [
  ['lists without end', `[${'[],'.repeat(1_000_000)}0]`],
  ['levels without end', `${'['.repeat(1000)}${']'.repeat(1000)}`],
] as const) {
  test(`a message of ${what} isn’t read`, async () => {
    const { there, heard, closed } = ends({ heard: 10_000_000 })
    there.end(`["[[", "\\"["]\n${line}\n`)
    await closed
    assert.deepEqual(heard, [['[[', '"['], undefined])
  })
}

test('an end that reads no answers is heard no more, until it reads', async () => {
  const [here, there] = duplexPair()
  let answers = 0
  const answer = channel(
    here,
    () => {
      answers += 1
      answer.send('x'.repeat(10_000))
    },
    { heard: 100 },
  )
  there.write('1\n'.repeat(1000))
  await new Promise((resolve) => setTimeout(resolve, 50))
  assert.ok(answers < 20, `${answers} answers`)
  there.resume()
  while (answers < 1000) await new Promise((resolve) => setImmediate(resolve))
})

test('what is too long to be heard isn’t sent', () => {
  const { send } = ends({ sent: 5 })
  assert.throws(() => send('four'), {
    message: 'A message of 6 letters is too long: 5 are the most.',
  })
})
