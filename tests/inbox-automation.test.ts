import assert from 'node:assert/strict'
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { LoadedConnector } from '#packages/engine'
import { testApp } from '#packages/engine/test-app.ts'
import { scratchHome } from './scratch-home.ts'

const INBOX = join(import.meta.dirname, '../core/inbox')

const PROGRAM = `when({ event: 'whatsapp.message', in: 'Shop' })
const gist = llm({ prompt: \`In five words: \${input.item.text}\` })
call('inbox.make_fold', { item: input.item, label: 'Orders' }).after(await gist)
notify((await gist).text, { do: 'Answer it', link: input.item.link })
`

/** As the WhatsApp connector declares its messages. */
const CHATS = {
  id: 'whatsapp',
  inbox: {
    events: {
      'whatsapp.message': {
        origin: 'whatsapp',
        kind: 'message',
        words: 'a new message in a chat',
        filters: { in: 'a chat, as its name' },
        fields: { text: 'text', by: 'person', link: 'link' },
      },
    },
  },
}

/** An engine whose Inbox reads a fixtures file, and a person who uses the window. */
async function startPlaying(t: TestContext) {
  const home = scratchHome()
  mkdirSync(home, { recursive: true })
  const fixtures = join(home, 'fixtures.json')
  process.env.INBOX_FIXTURES = fixtures
  t.after(() => delete process.env.INBOX_FIXTURES)
  const items: object[] = []
  const write = () => writeFileSync(fixtures, JSON.stringify({ connected: ['whatsapp'], items }))
  write()
  const app = await testApp(t, INBOX, { home })
  app.e.known.connectors = [CHATS as unknown as LoadedConnector]

  /** The answer once it fits; the engine works on meanwhile. */
  async function shown<Body>(route: string, fits: (body: Body) => unknown): Promise<Body> {
    for (let tries = 0; ; tries++) {
      const { body } = await app.ask<Body>(route)
      if (fits(body)) return body
      if (tries > 1_000) assert.fail(`${route} stays ${JSON.stringify(body)}`)
      await new Promise((goOn) => setTimeout(goOn, 10))
    }
  }

  return {
    ...app,
    home,
    shown,
    /** Has a message come to the shop’s chat, and the Inbox find it. */
    async order(text: string) {
      const at = app.e.store.now()
      const from = { name: 'Ann' }
      const link = 'https://chat.test/1'
      const message = { id: text, service: 'whatsapp', thread: 'shop', place: 'Shop' }
      items.push({ ...message, from, link, text, at, kind: 'message' })
      write()
      await app.ask('POST /inbox/look')
      await shown<{ looking: boolean }>('GET /inbox/feed', ({ looking }) => !looking)
    },
  }
}

interface Automation {
  automation: { state: string; on: boolean }
  runs: { id: string; state: string }[]
}

test('the maker writes an automation; approved, it acts on new messages until it is off', async (t) => {
  const { ask, e, home, model, order, shown } = await startPlaying(t)
  const calls = [
    { name: 'read_file', arguments: { path: 'LANGUAGE.md' } },
    { name: 'write_file', arguments: { path: 'automation.json', content: '{"paused":false}' } },
    { name: 'write_file', arguments: { path: 'program.js', content: PROGRAM } },
    { name: 'check' },
    { name: 'save', arguments: { name: 'Orders' } },
    { name: 'try' },
  ]
  model.script(...calls.map((call) => ({ calls: [call] })), { text: 'It gathers your orders.' })
  const want = 'Gather the orders from my shop'
  const { body: made } = await ask<{ id: string }>('POST /inbox/automations/set-up', { want })
  const at = `/inbox/automations/${made.id}`
  await shown<Automation>(`GET ${at}`, () => e.tasks.open().length === 0)
  const folder = join(home, 'extensions/inbox/automations/gather-the-orders-from-my-shop')
  assert.equal(readFileSync(join(folder, 'program.js'), 'utf8'), PROGRAM)
  assert.equal(readdirSync(folder).includes('LANGUAGE.md'), false)

  // Nothing acts before the person says so.
  assert.equal((await ask(`POST ${at}/on`)).status, 400)
  await order('Two jars')
  assert.equal((await ask<Automation>(`POST ${at}/approve`)).body.automation.on, false)
  assert.equal((await ask<Automation>(`POST ${at}/on`)).body.automation.on, true)

  model.script({ text: 'Ann wants three jars' })
  await order('Three jars please')
  const isDone = ({ runs }: Automation) => runs[0] && runs[0].state !== 'running'
  const { runs } = await shown<Automation>(`GET ${at}`, isDone)
  assert.deepEqual(
    runs.map(({ state }) => state),
    ['done'],
  )
  const rung = async () => {
    const { body } = await ask<{ items: { line: string }[] }>('GET /inbox/notifications')
    return body.items.map(({ line }) => line)
  }
  assert.deepEqual(await rung(), ['Ann wants three jars'])
  const { body: folded } = await ask<{ rows: { text: string }[] }>(
    'GET /inbox/organize/new?label=Orders',
  )
  assert.deepEqual(
    folded.rows.map(({ text }) => text),
    ['Three jars please'],
  )

  // The person stops a run under way, then the automation.
  const answer = Promise.withResolvers<void>()
  model.script({ after: answer.promise, text: 'Ann wants four jars' })
  await order('Four jars')
  const isRunning = (automation: Automation) => automation.runs[0]?.state === 'running'
  const {
    runs: [going],
  } = await shown<Automation>(`GET ${at}`, isRunning)
  await ask(`POST /runs/${going?.id}/stop`)
  answer.resolve()
  await shown<Automation>(`GET ${at}`, (automation) => automation.runs[0]?.state === 'stopped')
  await ask(`POST ${at}/off`)
  await order('Five jars')
  const { body: last } = await ask<Automation>(`GET ${at}`)
  assert.deepEqual([last.automation.state, last.runs.length], ['Approved · revision 1 · off', 2])
  assert.deepEqual(await rung(), ['Ann wants three jars'])
})
