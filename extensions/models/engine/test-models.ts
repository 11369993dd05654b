import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { inEngine } from '#packages/engine'
import { type TestAppOptions, testApp } from '#packages/engine/test-app.ts'
import { type HelperInfo, type HelperState, ROLES } from '#packages/models'
import type { NewRun } from '#packages/runs'
import { openaiServer } from '../../../tests/fakes/openai-server.ts'

const HELPERS: readonly HelperInfo[] = [
  {
    id: 'claude-code',
    name: 'Claude Code',
    logo: 'claude-code',
    account: 'Claude',
    maker: 'anthropic',
    effort: true,
    models: [
      { id: 'opus', name: 'Opus 5.5', cli: 'claude-opus-5-5', usual: true },
      { id: 'sonnet', name: 'Sonnet 5.5', cli: 'claude-sonnet-5-5' },
    ],
  },
  {
    id: 'codex',
    name: 'Codex',
    logo: 'codex',
    account: 'OpenAI',
    maker: 'openai',
    effort: true,
    models: [
      { id: 'gpt-6.1-terra', name: 'GPT-6.1 Terra', cli: 'gpt-6.1-terra' },
      { id: 'secret', name: 'Secret' },
    ],
  },
]

interface TestModels extends TestAppOptions {
  /** By helper id; a helper without a state isn’t known. */
  states?: Record<string, HelperState>
}

/** The Models app with OpenRouter connected, and coding helpers in the states that are given. */
export async function testModels(t: TestContext, { states = {}, ...options }: TestModels = {}) {
  const app = await testApp(t, join(import.meta.dirname, '..'), {
    helpers: {
      list: () => HELPERS.filter(({ id }) => id in states),
      detect: async (id) => states[id] ?? 'not_installed',
    },
    ...options,
  })
  const { e } = app
  const month = e.models.ledger.monthStart()
  // Only apps that can do something have work to give.
  const apps = new Set(ROLES.map((row) => row.app).filter((owner) => owner !== '*'))
  for (const owner of apps) app.add(`${owner}.work`, () => ({}))

  return {
    ...app,
    /** Work as the app’s own code does it. */
    within: <T>(work: () => T) => inEngine(e, work),
    /** Connects a server of the person’s own that lists these models. */
    async connectBox(name: string, ...models: string[]) {
      const server = await openaiServer({ models })
      t.after(server.close)
      const { address, close } = server
      return { close, box: await e.models.providers.connect('address', { address, name }) }
    },
    /** Keeps a run of ten seconds at the month’s start. */
    ran(fields: Partial<NewRun>) {
      const usual = { app: 'design', function: 'design.draw', origin: 'chat', what: 'Drawing' }
      const times = { started: month, ended: month + 10_000, state: 'worked' }
      return e.runs.start({ ...usual, ...times, ...fields } as NewRun)
    },
  }
}
