import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { test } from 'node:test'
import { pathToFileURL } from 'node:url'

const MODULE = pathToFileURL(join(import.meta.dirname, 'end-with-npm.ts')).href

/** Says that it runs, and goes on until somebody ends it. */
const ENGINE = `
  const { endWithNpm } = await import('${MODULE}')
  endWithNpm()
  setInterval(() => {}, 1000)
  setTimeout(() => console.log('runs'), 1000)`

for (const [who, command] of [
  ['npm, whose shell stays', '"$NODE" --input-type=module --eval "$ENGINE"; true'],
  ['npm, whose shell made way', 'exec "$NODE" --input-type=module --eval "$ENGINE"'],
] as const) {
  test(`the engine ends with ${who}`, { timeout: 60_000 }, async () => {
    const run = `require('child_process').spawn('sh', ['-c', process.env.COMMAND], { stdio: 'inherit' })`
    const npm = spawn(process.execPath, ['--eval', run], {
      env: {
        ...process.env,
        npm_lifecycle_event: 'start',
        NODE: process.execPath,
        ENGINE,
        COMMAND: command,
      },
      stdio: ['ignore', 'pipe', 'inherit'],
    })
    await once(npm.stdout, 'data')
    npm.kill('SIGKILL')
    // Closed once nobody writes there any more.
    await once(npm.stdout, 'close')
  })
}
