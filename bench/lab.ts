import { execFileSync } from 'node:child_process'
import { mkdirSync, mkdtempSync, realpathSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { monitorEventLoopDelay } from 'node:perf_hooks'
import { engine, inEngine, load, mount } from '#packages/engine'
import { memoryKeychain } from '#packages/models'
import { find, toolRun } from '#packages/os'
import { testBase } from '../extensions/lab/engine/bench/test-base.ts'
import { recordOf } from '../extensions/lab/engine/places/records.ts'
import { makeExperiment } from '../extensions/lab/engine/places/workspace.ts'
import { runFile } from '../extensions/lab/engine/runs/bench-runs.ts'
import { engineRun } from '../extensions/lab/engine/runs/engine-run.ts'
import { lab, useLab } from '../extensions/lab/engine/state/lab.ts'

/*
 * What a run costs beyond its program: measuring and keeping a place of 20,000 files, beside git alone;
 * a program that prints without pause, beside itself alone; and how long the engine answers nobody.
 */

const LINES = 200_000
const FOLDERS = 200
const FILES = 100
const TIMES = 3

process.env.TESSARY_GIT ??= find('git') ?? ''
const home = realpathSync(mkdtempSync(join(tmpdir(), 'bench-lab-')))
testBase(home)
const e = engine({ home, quiet: true, env: {}, keychain: memoryKeychain() })
const waits = monitorEventLoopDelay({ resolution: 5 })
try {
  const apps = await load([join(import.meta.dirname, '../extensions/lab')])
  await inEngine(e, async () => {
    useLab({ install: false, inventory: { atStart: false } })
    mount(e, apps)
    for (const app of apps) await app.start?.(e)
    const { id, pile } = await makeExperiment(lab().root, { question: 'What does a run cost?' })
    await comparePrinting(id, pile)
    await comparePlaces(id, pile)
  })
} finally {
  e.close()
  rmSync(home, { recursive: true, force: true })
}

async function comparePrinting(id: string, pile: string) {
  writeFileSync(join(pile, 'print.py'), `for n in range(${LINES}): print('line', n)`)
  const python = join(home, 'cache/lab/env/base/.venv/bin/python')
  const alone = await fastest(() => {
    execFileSync(python, ['-u', 'print.py'], { cwd: pile, maxBuffer: 2 ** 30 })
  })
  waits.enable()
  const asRun = await fastest(() => runFile(id, 'print.py'))
  tell(`${LINES} lines printed`, asRun, alone, 'the bare program')
}

async function comparePlaces(id: string, pile: string) {
  for (let folder = 0; folder < FOLDERS; folder++) {
    mkdirSync(join(pile, `${folder}`))
    for (let file = 0; file < FILES; file++) {
      writeFileSync(join(pile, `${folder}/${file}`), `${folder} ${file}`)
    }
  }
  const run = () =>
    engineRun(id, 'data', 'Nothing', {}, { who: 'you' }, async () => ({ ok: true })).done
  await run()
  const { cmd, args } = toolRun('git')
  const where = [`--git-dir=${join(recordOf(pile), '.git')}`, `--work-tree=${pile}`]
  const alone = await fastest(() => {
    execFileSync(cmd, [...args, ...where, 'status', '--short'], { cwd: pile })
  })
  waits.reset()
  const whole = await fastest(run)
  tell(`a run’s begin and end among ${FOLDERS * FILES} files`, whole, alone, 'git status')
}

function tell(what: string, ms: number, floor: number, of: string) {
  const wait = (waits.max / 1e6).toFixed(0)
  const ratio = (ms / floor).toFixed(1)
  console.log(
    `${what}: ${ms.toFixed(0)} ms, ${ratio} times ${of}; the door waited ${wait} ms at most`,
  )
}

async function fastest(work: () => unknown): Promise<number> {
  const times: number[] = []
  for (let n = 0; n < TIMES; n++) {
    const start = performance.now()
    await work()
    times.push(performance.now() - start)
  }
  return Math.min(...times)
}
