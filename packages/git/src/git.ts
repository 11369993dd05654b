import { execFile } from 'node:child_process'
import { messageOf } from '#packages/contracts'
import { cleanEnv, toolEnv, toolRun } from '#packages/os'

const MOST_OUTPUT = 64 * 2 ** 20

/**
 * A repository can name programs that git starts to hear of changes, and before and after what it
 * does. A command that may write in the folder but runs behind the wall would get out by them.
 */
const NO_PROGRAMS = ['-c', 'core.fsmonitor=false', '-c', 'core.hooksPath=/dev/null']

export interface GitAnswer {
  /** It exited with 0. */
  ok: boolean
  out: string
  /** What it wrote to its error output, or why it failed. */
  err: string
}

/** Runs git in a folder. A git that fails is answered; only a missing git throws. */
export async function git(args: string[], folder: string): Promise<GitAnswer> {
  const { cmd, args: first } = toolRun('git')
  const options = {
    cwd: folder,
    env: { ...cleanEnv(), ...toolEnv('git') },
    maxBuffer: MOST_OUTPUT,
    windowsHide: true,
  }
  return new Promise((resolve) => {
    execFile(cmd, [...first, ...NO_PROGRAMS, ...args], options, (error, out, err) => {
      resolve({ ok: !error, out, err: err || error?.message || '' })
    })
  })
}

/** The same for work that goes on whatever comes of it: a missing git is answered too. */
export async function tryGit(args: string[], folder: string): Promise<GitAnswer> {
  try {
    return await git(args, folder)
  } catch (error) {
    return { ok: false, out: '', err: messageOf(error) }
  }
}
