import assert from 'node:assert/strict'
import { randomBytes } from 'node:crypto'
import { mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { PART_BYTES } from '#packages/contracts'
import { fileHashOf, wireOf } from '#packages/contracts/tessary-crypto.ts'
import { testHomes, testPhone, until } from '../test-homes.ts'
import type { chatView } from './view/chat-view.ts'

type View = ReturnType<typeof chatView>

async function adaWithPhone(t: TestContext) {
  const { relay, homes } = await testHomes(t, 'ada')
  const [ada] = homes
  const phone = await testPhone(ada, relay, 'Pixel')
  t.after(phone.close)
  return {
    relay,
    ada,
    phone,
    say: (body: object) => ada.ask<View>('POST /tessary/chats/self/say', body),
    /** The newest message, as the window shows it. */
    async last() {
      const { body } = await ada.ask<View>('GET /tessary/chats/self')
      return body.msgs.at(-1)
    },
  }
}

test('a long chat is shown in part, from the message on that one looks for', async (t) => {
  const { ada, say } = await adaWithPhone(t)
  for (const words of ['one', 'two', 'three', 'four']) await say({ words })
  const read = async (query: string) => {
    const { body } = await ada.ask<View>(`GET /tessary/chats/self${query}`)
    return { words: body.msgs.map(({ words }) => words).join(' '), earlier: body.earlier, body }
  }
  const { body } = await read('')
  for (const [query, words, earlier] of [
    ['', 'one two three four', undefined],
    ['?last=2', 'three four', 2],
    [`?last=1&from=${body.msgs[1]?.id}`, 'two three four', 1],
    ['?last=9&from=gone', 'one two three four', undefined],
  ] as const) {
    assert.partialDeepStrictEqual(await read(query), { words, earlier })
  }
})

test('a note with a big file goes to the phone whole, and shows how far it came', async (t) => {
  const { ada, phone, say, last } = await adaWithPhone(t)
  const folder = await mkdtemp(join(tmpdir(), 'chats-'))
  t.after(() => rm(folder, { recursive: true }))
  const bytes = randomBytes(PART_BYTES + 10)
  await writeFile(join(folder, 'plan.bin'), bytes)

  await say({ words: ' ', files: [join(folder, 'plan.bin')] })
  const { body } = await phone.next('message', ({ record }) => record)
  const { id, files } = body.record
  const parts = [await phone.next('message'), await phone.next('message')]
  const came = Buffer.concat(parts.map((frame) => Buffer.from(frame.body.part.data, 'base64')))
  assert.deepEqual(
    { name: files[0].name, isWhole: came.equals(bytes), look: (await last())?.marks?.look },
    { name: 'plan.bin', isWhole: true, look: 'one' },
  )

  const looks: unknown[] = []
  for (const said of ['reached', 'read', 'reached']) {
    phone.send(ada.me, 'receipt', { said, ids: [id] })
    const heard = await phone.ask('GET /tessary/island')
    looks.push(heard.status && (await last())?.marks?.rows[0]?.state)
  }
  assert.deepEqual(looks, ['has', 'read', 'read'])
})

test('what the phone writes is acknowledged once all its files are here', async (t) => {
  const { ada, phone, last } = await adaWithPhone(t)
  const sizes = [10, 2 * PART_BYTES + 1]
  const files = sizes.map((size) => randomBytes(size))
  const record = phone.write({
    words: 'Two files',
    files: files.map((bytes, index) => {
      const hash = fileHashOf(bytes)
      return { name: `${index}\u202egnp.exe`, type: 'image/png', size: bytes.length, hash }
    }),
  })
  const { data, parts } = wireOf(record, new Map(files.entries()))
  phone.send(ada.me, 'message', { record, data })
  const got: unknown[] = []
  let early = false
  for (const part of parts.toReversed()) {
    early ||= phone.received.some(({ kind }) => kind === 'receipt')
    phone.send(ada.me, 'message', { part })
    await phone.ask('GET /tessary/island')
    got.push((await last())?.files?.[1]?.got)
  }
  const { body: receipt } = await phone.next('receipt')
  const served = await ada.ask(`GET /tessary/chats/self/files/${record.id}/1`)
  const name = (await last())?.files?.[1]?.name
  assert.equal(name, '1\ufffdgnp.exe', 'it doesn’t read as a picture')
  assert.deepEqual(
    { got, early, receipt, served: served.status },
    {
      got: [1, PART_BYTES + 1, 2 * PART_BYTES + 1],
      early: false,
      receipt: { said: 'reached', ids: [record.id] },
      served: 200,
    },
  )
})

test('a message deleted here stays so, though its writer missed that it came', async (t) => {
  const { relay, ada, phone, last } = await adaWithPhone(t)
  const record = phone.write({ words: 'Oops' })
  const heal = relay.drop('off', ({ kind }) => kind === 'receipt')
  phone.send(ada.me, 'message', { record })
  await until(() => relay.frames.some(({ kind }) => kind === 'receipt'))
  heal()
  await ada.ask('POST /tessary/chats/self/forget', { id: record.id })

  phone.close()
  await until(() => !relay.isOn(phone.device.id))
  await phone.comeOn('ada')
  const owed = await phone.next('receipt')
  phone.send(ada.me, 'message', { record })
  const again = await phone.next('receipt')
  assert.deepEqual(
    { owed: owed.body.ids, again: again.body.ids, last: await last() },
    { owed: [record.id], again: [record.id], last: undefined },
  )
})
