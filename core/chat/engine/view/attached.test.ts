import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import sharp from 'sharp'
import { sendAttached, sentFiles, wasSent } from './attached.ts'
import { pictureSize } from './picture-size.ts'

function folderFor(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-'))
  t.after(() => rmSync(folder, { recursive: true, force: true }))
  return (name: string, content: Buffer | string) => {
    writeFileSync(join(folder, name), content)
    return join(folder, name)
  }
}

const picture = (width: number, height: number, alpha = 1) =>
  sharp({ create: { width, height, channels: 4, background: { r: 9, g: 99, b: 199, alpha } } })

const turned = (orientation: number) => picture(40, 30).withMetadata({ orientation }).jpeg()

for (const [name, file, size] of [
  ['a PNG', picture(300, 7).png(), { w: 300, h: 7 }],
  ['a GIF', picture(300, 7).gif(), { w: 300, h: 7 }],
  ['a lossy WebP', picture(300, 7).webp(), { w: 300, h: 7 }],
  ['a lossless WebP', picture(1024, 3).webp({ lossless: true }), { w: 1024, h: 3 }],
  ['a WebP with more than a picture', picture(300, 7, 0.5).webp(), { w: 300, h: 7 }],
  ['a JPEG', picture(40, 30).jpeg(), { w: 40, h: 30 }],
  ['a JPEG upside down', turned(3), { w: 40, h: 30 }],
  ['a JPEG on its side', turned(6), { w: 30, h: 40 }],
] as const) {
  test(`the size of ${name}`, async (t) => {
    const path = folderFor(t)('picture', await file.toBuffer())
    assert.deepEqual(await pictureSize(path), size)
  })
}

test('a picture cut off before its size has none', async (t) => {
  const whole = await picture(40, 30).jpeg().toBuffer()
  const put = folderFor(t)
  for (const length of [0, 3, 12, 60]) {
    assert.equal(await pictureSize(put('cut', whole.subarray(0, length))), undefined)
  }
  // Filling segments push the frame past what is read.
  const filling = Buffer.alloc(65_537)
  filling.writeUInt32BE(0xffe2ffff)
  const far = [whole.subarray(0, 2), ...Array(5).fill(filling), whole.subarray(2)]
  assert.equal(await pictureSize(put('far', Buffer.concat(far))), undefined)
})

test('sent files are described as they are now', async (t) => {
  const put = folderFor(t)
  const path = put('a & b.png', await picture(4, 2).png().toBuffer())
  const text = put('notes.txt', 'hello')
  const files = sentFiles()
  const [shown, note, lost] = await files.attachedOf('c-1', [path, text, `${text}.gone`])

  assert.deepEqual(
    { name: shown?.name, kind: shown?.kind, w: shown?.w, h: shown?.h },
    { name: 'a & b.png', kind: 'picture', w: 4, h: 2 },
  )
  const address = new URL(shown?.src ?? '', 'http://door')
  assert.deepEqual(
    [address.pathname, address.searchParams.get('path')],
    ['/chats/c-1/attached', path],
  )
  assert.deepEqual(
    { kind: note?.kind, bytes: note?.bytes, w: note?.w },
    { kind: 'file', bytes: 5, w: undefined },
  )
  assert.deepEqual({ gone: lost?.gone, bytes: lost?.bytes }, { gone: true, bytes: undefined })

  put('a & b.png', await picture(40, 20).png().toBuffer())
  assert.equal((await files.sentWith('c-1', { images: [path] })).files?.[0]?.w, 40)
  assert.deepEqual(await files.sentWith('c-1', {}), {})
})

test('a page that was sent is never served as a page', async (t) => {
  const put = folderFor(t)
  for (const name of ['page.html', 'drawing.svg']) {
    const answer = await sendAttached(put(name, '<script>1</script>'), 'bytes=0-1')
    assert.equal(answer.status, 206)
    assert.equal(answer.headers.get('content-type'), 'application/octet-stream')
    assert.equal(answer.headers.get('x-content-type-options'), 'nosniff')
    await answer.body?.cancel()
  }
})

test('only what the person sent in the chat counts as sent', () => {
  const entry = { id: 'e-1', chat: 'c-1', exchange: 1, at: 1 }
  const entries = [
    { ...entry, kind: 'user' as const, images: ['/a.png'], files: ['/b.txt'] },
    { ...entry, kind: 'wake' as const, images: ['/made.png'] },
  ]
  const sent = ['/a.png', '/b.txt', '/made.png', '/etc/passwd', ''].map((path) =>
    wasSent(entries, path),
  )
  assert.deepEqual(sent, [true, true, false, false, false])
})
