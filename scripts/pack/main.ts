import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { ROOT } from '../build-files.ts'

/*
 * `npm run pack`: makes the app that one installs, in `dist`. Arguments name other targets: "dir"
 * is the app alone.
 */

if (!existsSync(join(import.meta.dirname, 'node_modules'))) {
  const { status } = spawnSync('npm', ['ci'], {
    cwd: import.meta.dirname,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) process.exit(status ?? 1)
}
const { packApp } = await import('./pack-app.ts')
const output = join(ROOT, 'dist')
const targets = process.argv.slice(2)
const files = await packApp({ output, ...(targets.length && { targets }) })
console.log([`The Tessary is packed in ${output}`, ...files].join('\n'))
