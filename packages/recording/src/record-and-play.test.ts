import assert from 'node:assert/strict'
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import type { Programs } from '#packages/engine'
import { Clock, type FetchLike, Ids, Net } from '#packages/store/light.ts'
import { Player } from './play/player.ts'
import { Recorder } from './record/recorder.ts'

/** A model that writes back what it was told, three letters at a time. */
const echo: FetchLike = async (_, init) => {
  const bits = String(init?.body).match(/.{1,3}/gs) ?? []
  const events = bits.map((text) => `data: ${JSON.stringify({ delta: { text } })}\n\n`)
  return new Response(events.join(''), { headers: { 'content-type': 'text/event-stream' } })
}

async function streamedText(body: string): Promise<string> {
  const answer = await Net.fetch('https://api.example.com/chat', { method: 'POST', body })
  const events = (await answer.text()).split('\n\n').filter(Boolean)
  return events.map((event) => JSON.parse(event.slice(6)).delta.text).join('')
}

test('a day plays again in another home, naming that home’s things', async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'day-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const dir = join(folder, 'flow')

  async function day(home: string, programs: Programs) {
    mkdirSync(home)
    const run = `run-${Clock.now().toString(36)}${Ids.hex(2)}`
    const reply = await streamedText(`Look at ${run} in ${home}/notes, for ${Ids.uuid()}.`)
    const picture = await Net.fetch('https://a.example/picture')
    const file = join(home, 'made.txt')
    const { out } = await programs.exec('sh', ['-c', `echo "$0" | tee "${file}"`, home])
    return {
      reply: reply.replace(run, '<run>').replace(home, '<home>'),
      picture: await picture.bytes(),
      out: out.replace(home, '<home>'),
      made: readFileSync(file, 'utf8').replace(home, '<home>'),
    }
  }

  const recorder = new Recorder({
    dir,
    flow: 'day',
    home: join(folder, 'one'),
    plays: true,
    world: {
      fetch: (input, init) =>
        init?.body
          ? echo(input, init)
          : Promise.resolve(
              new Response(Uint8Array.of(0xff, 0), { headers: { 'content-type': 'image/png' } }),
            ),
    },
  })
  recorder.start({ made: () => [join(folder, 'one/made.txt')] })
  const recorded = await day(join(folder, 'one'), recorder.programs)
  recorder.stop()

  const player = new Player({ dir, home: join(folder, 'two') })
  player.start({})
  const played = await day(join(folder, 'two'), player.programs).finally(() => player.stop())
  assert.deepEqual(played, recorded)
  assert.match(played.reply, /^Look at <run> in <home>\/notes, for [\da-f-]{36}\.$/)
})
