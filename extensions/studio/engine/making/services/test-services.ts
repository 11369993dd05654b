import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { type ConnectionsHook, engine, inEngine } from '#packages/engine'
import { elevenlabs } from '../../../../../tests/fakes/elevenlabs.ts'
import { openrouter } from '../../../../../tests/fakes/openrouter.ts'
import { runware } from '../../../../../tests/fakes/runware.ts'
import { loadKeys } from '../models/keys.ts'

const WAITS = { AI_RETRY_MS: '5', AI_SETTLE_BASE_MS: '0.5', AI_VIDEO_POLL_MS: '5' }

/** An engine with all three services played, and their keys. Nobody waits for long. */
export async function testServices(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'studio-services-'))
  const router = await openrouter(t)
  router.keys.set('sk-or-good', {})
  const eleven = await elevenlabs(t, { others: router.fetch })
  const runs = await runware(t, { others: eleven.fetch })
  const e = engine({
    home: join(folder, 'home'),
    quiet: true,
    env: { OPENROUTER_API_KEY: 'sk-or-good', RUNWARE_API_KEY: runs.key },
    fetch: runs.fetch,
  })
  e.hooks.connections = {
    accounts: () => undefined,
    key: async () => eleven.key,
  } as Partial<ConnectionsHook> as ConnectionsHook
  Object.assign(process.env, WAITS)
  t.after(() => {
    e.close()
    rmSync(folder, { recursive: true, force: true })
  })
  const here = <Answer>(work: () => Answer) => inEngine(e, work)
  await here(loadKeys)
  return { e, folder, here, media: router.media, router, runware: runs, eleven }
}
