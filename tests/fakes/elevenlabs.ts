import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { TestContext } from 'node:test'
import { ADDRESSES } from '#packages/models'
import { sendJson } from './openai-server.ts'

/**
 * ElevenLabs on the loopback address: the account’s voices, and texts read out by them.
 *
 *     const eleven = await elevenlabs(t)
 *     const e = engine({ fetch: eleven.fetch, … })   // with the key `eleven.key`
 *     eleven.readings[0].text
 *
 * An engine in a process of its own reaches it by the variables of `eleven.env`.
 */
export async function elevenlabs(t: TestContext, { others }: { others?: typeof fetch } = {}) {
  const key = 'el-good'
  const service = {
    key,
    voices: [
      { voice_id: 'v-own', name: 'Mine', category: 'cloned' },
      { voice_id: 'v-rachel', name: 'Rachel', category: 'premade' },
    ],
    /** What it read out. */
    readings: [] as { voice: string; text: string; model_id: string }[],
    /** The letters that are left on the plan. */
    letters: 10_000,
    sound: Buffer.concat([Buffer.from('ID3'), Buffer.alloc(100)]),
  }

  async function serve(request: IncomingMessage, response: ServerResponse) {
    let text = ''
    for await (const piece of request.setEncoding('utf8')) text += piece
    const { pathname, searchParams } = new URL(request.url ?? '', 'http://127.0.0.1')
    if (request.headers['xi-api-key'] !== key) {
      const detail = { status: 'invalid_api_key', message: 'Invalid API key' }
      return sendJson(response, 401, { detail })
    }
    if (pathname === '/v1/voices') return sendJson(response, 200, { voices: service.voices })

    const [, id] = /^\/v1\/text-to-speech\/([^/]+)$/.exec(pathname) ?? []
    const voice = service.voices.find(({ voice_id }) => voice_id === decodeURIComponent(id ?? ''))
    if (!voice) return sendJson(response, 404, { detail: { status: 'voice_not_found' } })
    if (searchParams.get('output_format') !== 'mp3_44100_128') {
      return sendJson(response, 422, { detail: 'output_format' })
    }
    const body = JSON.parse(text)
    if (body.text.length > service.letters) {
      const message = `This request exceeds the quota of ${service.letters} of ${key}.`
      return sendJson(response, 401, { detail: { status: 'quota_exceeded', message } })
    }
    service.letters -= body.text.length
    service.readings.push({ voice: voice.voice_id, ...body })
    response.writeHead(200, {
      'content-type': 'audio/mpeg',
      'x-character-count': body.text.length,
      'request-id': 'req-1',
    })
    return response.end(service.sound)
  }

  const server = createServer((request, response) => {
    serve(request, response).catch(() => response.destroy())
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  t.after(() => {
    server.closeAllConnections()
    server.close()
  })

  return Object.assign(service, {
    /** For the engine’s `fetch`: `others` answers for all other hosts. */
    fetch: (async (url, init) => {
      const target = String(url instanceof Request ? url.url : url)
      if (target.startsWith(ADDRESSES.elevenlabs)) {
        return fetch(target.replace(ADDRESSES.elevenlabs, address), init)
      }
      if (others) return others(url, init)
      throw new Error(`nothing answers ${target} in this test`)
    }) as typeof fetch,
    env: {
      NODE_OPTIONS: `--import=${import.meta.resolve('./outside.ts')}`,
      FAKE_ELEVENLABS: address,
      ELEVENLABS_API_KEY: key,
    },
  })
}
