import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import type { TestContext } from 'node:test'
import { z } from 'zod'
import { defineFunction } from '#packages/contracts'
import { testWall } from '#packages/sandbox/test-wall.ts'
import type { Keychain } from '#packages/store'
import { server } from '../door/server.ts'
import { engine } from '../engine.ts'
import type { AppParts } from '../types/door.ts'
import type { Engine } from '../types/engine.ts'

/* Extensions for tests, on a real engine with a scratch home. */

const TOKEN = 'a-token-for-tests'

/** Why nothing can be walled here; false where it can. A Mac’s wall is always there. */
export const noWall = process.platform === 'linux' && testWall()

export function scratch(t: TestContext): string {
  const folder = realpathSync(mkdtempSync(join(tmpdir(), 'tessary-')))
  t.after(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }))
  return folder
}

export function write(folder: string, files: Record<string, string>) {
  for (const [path, text] of Object.entries(files)) {
    mkdirSync(dirname(join(folder, path)), { recursive: true })
    writeFileSync(join(folder, path), text)
  }
}

/** An engine on that home, with a function that tells its caller. Its log is kept in `log`. */
export function engineOn(t: TestContext, home: string) {
  const none: Keychain = { get: async () => null, set: async () => {}, remove: async () => {} }
  const e = engine({ home, quiet: true, keychain: none, fetch: async () => new Response('') })
  t.after(() => e.close())
  const log: string[] = []
  e.log = (line) => void log.push(line)
  const demo = { id: 'demo', name: 'Demo', logo: '', what: '', group: '', rail: 'hidden' } as const
  e.known.extensions = [demo]
  e.add(
    defineFunction({
      name: 'demo.read_caller',
      tier: 'read',
      says: 'Tell who calls',
      input: z.looseObject({}),
      effect: ['reads'],
      story: { doing: () => 'Telling', done: () => 'Told' },
      run: (input, { caller }) => ({ data: { input, caller } }),
    }),
  )
  return { e, log }
}

/** The window’s way to an app’s routes. */
export function doorOf(e: Engine, app: AppParts) {
  const door = server(e, { token: TOKEN, apps: [{ ...app, id: 'test' }] })
  return async (method: string, path: string, body?: string) => {
    const headers = { authorization: `Bearer ${TOKEN}` }
    const answer = await door.request(path, { method, headers, body })
    const text = await answer.text()
    return [answer.status, text.startsWith('{') ? JSON.parse(text) : text]
  }
}

/** What a function answers when the person calls it. */
export async function press(e: Engine, name: string, input: object = {}) {
  const { data } = await e.dispatch(name, input, { origin: 'button', user: true })
  // biome-ignore lint/suspicious/noExplicitAny: each test knows what its function answers
  return data as any
}

export async function until(holds: () => boolean | Promise<boolean>) {
  for (let tries = 0; !(await holds()); tries++) {
    if (tries > 500) throw new Error(`never: ${holds}`)
    await new Promise((resolve) => setTimeout(resolve, 20))
  }
}

/** A whole extension. */
export const NOTES = {
  'extension.ts': `export const extension = {
    id: 'notes', name: 'Notes', logo: '<svg viewBox="0 0 24 24"><path d="M4 4h16"/></svg>',
    what: 'Keeps notes', group: 'Writing', rail: 'pinnable',
  }`,
  'storage/index.ts': `
    import { defineStorage } from '@tessary/extension-sdk'
    export const storage = defineStorage({ own: ['kept'], work: ['Notes'] })`,
  'offers/index.ts': `
    import { defineOffers } from '@tessary/extension-sdk'
    export const offers = defineOffers([
      { item: 'note', label: 'A note', pick: 'list', list: 'notes.list_notes' },
    ])`,
  'engine/index.ts': `
    import { call, defineEngine } from '@tessary/extension-sdk'
    export const engine = defineEngine({
      routes: {
        'GET /': ({ query }) => ({ query }),
        'POST /add': async ({ body }) => (await call('demo.read_caller', body)).data,
        'GET /broken': () => { throw Object.assign(new Error('No ink.'), { fix: 'Fill it.' }) },
      },
    })`,
  'functions/list_notes.ts': `
    import { readdirSync, writeFileSync } from 'node:fs'
    import { call, defineFunction, z } from '@tessary/extension-sdk'
    export const fn = defineFunction({
      name: 'notes.list_notes', tier: 'action', says: 'List notes.', effect: ['changes'],
      input: z.object({
        add: z.string().optional(), says: z.string().optional(), wait: z.boolean().optional(),
      }),
      async run({ add, says, wait }, { caller, folders }) {
        if (wait) await new Promise(() => {})
        if (says) return (await call('demo.read_caller', { says })).data
        if (add) writeFileSync(folders.own('kept') + '/' + add, '')
        return { summary: 'Listed', data: { notes: readdirSync(folders.own('kept')), caller } }
      },
    })`,
}
