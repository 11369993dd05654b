/*
 * Writes `base.lock`, which the Lab’s Python is installed from, after `requirements-base.txt`. Run it
 * before a release, where there is a uv: npx node extensions/lab/engine/bench/lock-base.ts
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { toolPath } from '#packages/os'
import { OWN_PYTHON, runProcess, uvEnv } from '#packages/sandbox'

/** What PyTorch wants for NVIDIA’s cards. The bench has its build without these. */
const FOR_CARDS = /^(nvidia-|cuda-|triton\b)/

const how = ['--universal', '--python-version', OWN_PYTHON, '--no-build']
const { code, out, err } = await runProcess(
  toolPath('uv'),
  ['pip', 'compile', 'requirements-base.txt', ...how, '--quiet', '--no-header', '--no-annotate'],
  { cwd: import.meta.dirname, env: uvEnv(), timeoutMs: 600_000 },
)
if (code !== 0) throw new Error(`uv couldn’t settle the versions: ${err}`)
const lines = out.split('\n').filter((line) => !FOR_CARDS.test(line))
writeFileSync(join(import.meta.dirname, 'base.lock'), lines.join('\n'))
