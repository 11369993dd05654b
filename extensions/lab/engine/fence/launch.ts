import { realpathSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { lab } from '../state/lab.ts'
import type { LaunchedRun, LaunchOptions, RunWall } from '../types/bench.ts'
import { keyEnv } from './keys.ts'
import { startProgram } from './start-program.ts'
import { fenceOf, wallFor } from './wall.ts'
import { wayOut } from './way-out.ts'

/** Starts Python behind the wall; answers once it runs. Throws when it can’t be walled in. */
export async function launch(options: LaunchOptions): Promise<LaunchedRun> {
  const { experiment, pile, env, args, counted, more } = options
  const wall = wallFor(experiment, pile, env.venvs)
  const venv = realpathSync(dirname(dirname(env.python)))
  const python = join(venv, 'bin', 'python')
  const keys = await keyEnv(experiment)
  const proxy = await wayOut(pile, counted)
  try {
    const fenced = await fenceOf(python, ['-u', ...args], wall, proxy.host)
    const all = { ...keys, ...runVariables(experiment, wall, venv), ...proxy.env, ...more }
    const program = await startProgram({ ...fenced, env: all }, wall.pile, options)
    void program.done.then(proxy.close)
    return { ...program, command: [python, '-u', ...args].join(' ') }
  } catch (error) {
    await proxy.close()
    throw error
  }
}

/** What each run is told, and its playground card too. */
export function ownVariables({ home, tmp, mpl }: RunWall): Record<string, string> {
  return {
    HOME: home,
    TMPDIR: tmp,
    MPLCONFIGDIR: mpl,
    OLLAMA_HOST: '127.0.0.1:11434',
  }
}

/** Nothing of the engine’s own environment reaches a run. */
function runVariables(experiment: string, wall: RunWall, venv: string): Record<string, string> {
  const { pile, tools, target, code } = wall
  const root = realpathSync(lab().root)
  const programs = [venv, join(pile, 'tools'), tools].map((folder) => join(folder, 'bin'))
  return {
    ...ownVariables(wall),
    PATH: [...programs, '/usr/bin', '/bin'].join(':'),
    LAB_TOOLS: target,
    LANG: 'en_US.UTF-8',
    MPLBACKEND: 'Agg',
    PYTHONUNBUFFERED: '1',
    PYTHONDONTWRITEBYTECODE: '1',
    PYTHONPATH: code,
    LAB_CHANNEL_FD: '3',
    LAB_PILE: pile,
    LAB_SHELVES: root,
    LAB_EXPERIMENT: experiment,
    HF_HUB_CACHE: join(root, 'models', 'hf'),
    HF_HUB_OFFLINE: '1',
    HF_DATASETS_OFFLINE: '1',
    TRANSFORMERS_OFFLINE: '1',
    TOKENIZERS_PARALLELISM: 'false',
  }
}
