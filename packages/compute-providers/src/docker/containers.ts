import { failure } from '../last-words.ts'
import type { ContainerState, RunResult } from '../types.ts'
import type { Engine } from './engine.ts'

/** What Docker and Podman call the states of a container. */
const STATES: Record<string, ContainerState> = {
  running: 'running',
  restarting: 'running',
  paused: 'running',
  created: 'stopped',
  configured: 'stopped',
  initialized: 'stopped',
  stopping: 'stopped',
  stopped: 'stopped',
  exited: 'stopped',
  // It was removed halfway, and can’t be started again.
  dead: 'gone',
  removing: 'gone',
}

export interface Container {
  name: string
  runs: boolean
}

export function stateOf(word: string): ContainerState | undefined {
  return Object.hasOwn(STATES, word) ? STATES[word] : undefined
}

/** All of them, also those that aren’t machines. */
export async function containersOf({ run }: Engine): Promise<Container[]> {
  const list = await run(['ps', '-a', '--format', '{{.Names}} {{.State}}'])
  // Taken for an empty list, a failure would let go of a provider that machines run in.
  if (list.code !== 0) throw failure('Docker didn’t say which machines it has', list)
  return list.stdout.split('\n').flatMap((line) => {
    const [name, state = ''] = line.trim().split(' ')
    return name ? [{ name, runs: stateOf(state) === 'running' }] : []
  })
}

/** Whether a command failed because there is no such container or volume. */
export function isMissing({ stdout, stderr }: RunResult): boolean {
  return /no such (container|object|volume)|no (container|volume) with/i.test(stdout + stderr)
}
