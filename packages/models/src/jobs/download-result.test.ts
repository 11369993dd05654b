import assert from 'node:assert/strict'
import { once } from 'node:events'
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import { downloadResult } from './download-result.ts'

type Answer = (response: ServerResponse) => void

const whole: Answer = (response) => response.end('a whole video')
const cut: Answer = (response) => {
  response.writeHead(200, { 'content-length': 13 }).write('a who')
  setImmediate(() => response.destroy())
}
const status =
  (code: number): Answer =>
  (response) =>
    response.writeHead(code).end('<html>')

const page: Answer = (response) =>
  response.writeHead(200, { 'content-type': 'text/html' }).end('<html>Sign in</html>')
const huge: Answer = (response) =>
  response.writeHead(200, { 'content-length': 10 ** 15 }).write('a who')

/** A server that answers so in turn, and a download from it into a folder of its own. */
async function download(t: TestContext, answers: Answer[], signal = new AbortController().signal) {
  let requests = 0
  const server = createServer((_, response) => {
    const answer = answers[Math.min(requests++, answers.length - 1)]
    answer?.(response)
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const folder = await mkdtemp(join(tmpdir(), 'download-'))
  t.after(async () => {
    server.closeAllConnections()
    server.close()
    await rm(folder, { recursive: true })
  })
  const file = join(folder, 'video-1.mp4')
  const failure = await downloadResult({
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    fetch,
    file,
    signal,
    everyMs: () => 0,
    refusal: ({ status }) => new Error(`Couldn't download the result (${status})`),
  }).catch((error: Error) => error)
  const files = await readdir(folder)
  return {
    failure,
    files,
    text: files[0] && (await readFile(file, 'utf8')),
    requests: () => requests,
  }
}

test('a broken download is begun anew, and a busy service asked again', async (t) => {
  const { failure, files, text, requests } = await download(t, [cut, status(429), page, whole])
  assert.deepEqual(
    { failure, files, text, requests: requests() },
    { failure: undefined, files: ['video-1.mp4'], text: 'a whole video', requests: 4 },
  )
})

for (const [code, times] of [
  [410, 1],
  [503, 12],
] as const) {
  test(`what answers ${code} is given up after ${times}, and leaves no file`, async (t) => {
    const { failure, files, requests } = await download(t, [status(code)])
    assert.equal(failure?.message, `Couldn't download the result (${code})`)
    assert.deepEqual({ files, requests: requests() }, { files: [], requests: times })
  })
}

test('what the disk has no room for is asked for once', async (t) => {
  const { failure, files, requests } = await download(t, [huge, whole])
  assert.match(failure?.message ?? '', /ENOSPC/)
  assert.deepEqual({ files, requests: requests() }, { files: [], requests: 1 })
})

test('a minute without a byte is a broken download; Stop is the end of it', async (t) => {
  t.mock.timers.enable({ apis: ['setTimeout'] })
  const stalls: Answer = (response) => {
    response.write('a who')
    setImmediate(() => t.mock.timers.tick(60_000))
  }
  assert.equal((await download(t, [stalls, whole])).text, 'a whole video')

  const controller = new AbortController()
  const reason = new Error('Stopped')
  const stops: Answer = (response) => {
    response.write('a who')
    setImmediate(() => controller.abort(reason))
  }
  const { failure, files } = await download(t, [stops], controller.signal)
  assert.deepEqual({ failure, files }, { failure: reason, files: [] })
})
