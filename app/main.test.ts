import { mkdtempSync, rmSync } from 'node:fs'
import { registerHooks } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'

const NAMES =
  'app BrowserWindow dialog ipcMain Menu Notification nativeImage net protocol ShareMenu safeStorage session shell utilityProcess'

/** A desktop platform that does nothing, and isn’t ready yet. */
const PLATFORM = `
  const whenReady = () => new Promise(() => {})
  const any = new Proxy(() => {}, {
    get: (_, name) => (name === 'whenReady' ? whenReady : any),
    apply: () => any,
  })
  export const ${NAMES.split(' ')
    .map((name) => `${name} = any`)
    .join(', ')}
`

test('the first module comes to its end before the platform is ready, which waits for that', {
  timeout: 10_000,
}, async (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-main-'))
  t.after(() => rmSync(folder, { recursive: true }))
  process.env.TESSARY_PROFILE = join(folder, 'home')
  const url = `data:text/javascript,${encodeURIComponent(PLATFORM)}`
  registerHooks({
    resolve: (name, context, next) =>
      name === 'electron' ? { url, shortCircuit: true } : next(name, context),
  })
  await import('./main.ts')
})
