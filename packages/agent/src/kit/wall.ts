import type { Asks } from '#packages/asks'
import { platformWords } from '#packages/os'
import type { Runs } from '#packages/runs'
import type { KeyedJson } from '#packages/store'
import type { NoWall } from '../types.ts'

/** The detail of a step whose command ran without a wall. */
export const NO_WALL_QUIET = 'no wall on this device'

const TITLE = 'Run commands without a wall?'
const SETTING = 'wall'

/** Only Windows has no wall that commands could run in; elsewhere a missing one is a fault. */
export function asksForNoWall(system: NodeJS.Platform): boolean {
  return system === 'win32'
}

/**
 * The person’s yes to commands that run without a wall. It covers every agent of the home, so one
 * question waits at a time, and whoever else needs the answer waits for the same.
 */
export function noWallOf(options: {
  settings: KeyedJson
  asks: Pick<Asks, 'add' | 'wait' | 'hasWaiting'>
  runs: Pick<Runs, 'get' | 'move' | 'goOn' | 'step' | 'updateStep'>
  now(): number
  /** The shown name of an app. */
  name(app: string): string | undefined
  /** The general settings changed. */
  changed(): void
}): NoWall {
  const { settings, asks, runs } = options
  let waiting: Promise<boolean> | undefined

  function said() {
    const setting = settings.get<unknown>(SETTING, undefined)
    return isYes(setting) ? setting : undefined
  }

  async function ask(run: string, agent: string, system: NodeJS.Platform): Promise<boolean> {
    const app = runs.get(run)?.app || agent || 'settings'
    const question = asks.add({
      app,
      run,
      title: TITLE,
      sub: noWallLine(options.name(app), system),
      answers: [
        { value: 'yes', label: 'Run without a wall', kind: 'go' },
        { value: 'not_now', label: 'Not now', kind: 'quiet' },
      ],
      saidNo: 'The command didn’t run. The next one asks again.',
      onDevice: true,
    })
    const step = runs.step(run, TITLE, { state: 'waiting' })
    runs.move(run, 'waiting')

    const { value, label, device } = await asks.wait(question.id)
    const from = device ? `, from ${device.name}` : ''
    runs.updateStep(step.id, { state: 'done', text: `${TITLE} ${label}${from}` })
    if (!asks.hasWaiting(run)) runs.goOn(run)
    if (value !== 'yes') return false
    settings.set(SETTING, { none: 'ok', at: options.now() })
    options.changed()
    return true
  }

  return {
    said,
    async ask(run, agent, system) {
      if (said()) return true
      waiting ??= ask(run, agent, system).finally(() => {
        waiting = undefined
      })
      return waiting
    },
    forget() {
      settings.del(SETTING)
      options.changed()
    },
  }
}

function noWallLine(who: string | undefined, system: NodeJS.Platform): string {
  const { computer } = platformWords(system)
  const whose = who ? `${who} or any other workspace` : 'any workspace'
  return `This ${computer} has no wall for commands yet. A command ${whose} runs here can reach what you can: your files and the internet. Say yes once for this ${computer}, or not now.`
}

function isYes(kept: unknown): kept is { none: 'ok'; at: number } {
  return typeof kept === 'object' && kept !== null && 'none' in kept && kept.none === 'ok'
}
