import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { writeCalls, writeFlow } from '../folder/flow-files.ts'
import type { FlowHead, FlowSeams, RecordedCall } from '../types/index.ts'
import { Player, type PlayerOptions } from './player.ts'

export const START = Date.UTC(2027, 0, 1, 12)

type HandMade = Pick<RecordedCall, 'seam' | 'request' | 'answer'> &
  Partial<Pick<RecordedCall, 'at' | 'took'>> & { poll?: object }

/** A replay of calls written by hand, in a home of its own. Both are gone after the test. */
export function replay(
  t: TestContext,
  calls: HandMade[],
  options: Partial<PlayerOptions> & { head?: Partial<FlowHead>; seams?: Partial<FlowSeams> } = {},
) {
  const { head, seams = {}, ...more } = options
  const folder = mkdtempSync(join(tmpdir(), 'player-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const [dir, home] = [join(folder, 'flow'), join(folder, 'home')]
  for (const path of [dir, home]) mkdirSync(path)
  writeFlow(dir, {
    flow: 'demo',
    started: START,
    ended: START,
    clock: START,
    ids: 'demo',
    seams: {},
    mask: null,
    cost: {},
    calls: calls.length,
    hot: null,
    ...head,
  })
  writeCalls(
    dir,
    calls.map((call, n) => ({ at: 0, took: 0, ...call, n }) as RecordedCall),
  )
  const player = new Player({ dir, home, unsealed: true, ...more })
  t.after(() => player.stop({ quiet: true }))
  return { player: player.start(seams), dir, home }
}

/** A question to a service, and what it answered. */
export function post(body: unknown, answer: object, at = 0, took = 0): HandMade {
  const request = { method: 'POST', host: 'api.example.com', path: '/', body }
  return { seam: 'fetch', request, answer, at, took } as HandMade
}

export const ask = (player: Player, body: unknown, init?: RequestInit) =>
  player.fetch('https://api.example.com/', { method: 'POST', body: JSON.stringify(body), ...init })
