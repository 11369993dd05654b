import { mkdirSync } from 'node:fs'
import { takeTurn } from '../turns/take-turn.ts'
import type { Side, SideState } from '../types/tabs.ts'
import type { TurnAsk, TurnDone, TurnGround } from '../types/turns.ts'
import { deskOf } from './desk.ts'
import { sideAgent } from './side-agents.ts'
import { sideOf } from './side-of.ts'
import { seamOf } from './side-seam.ts'
import { toolStateOf } from './side-state.ts'

/** Has the agent beside a tab work on a message, to its answer. */
export async function toolTurn(address: string, ask: TurnAsk): Promise<TurnDone> {
  const side = sideOf(address)
  seamOf(side)
  return takeTurn(side.at, ask, sideGround(side))
}

function sideGround(side: Side): TurnGround<SideState> {
  const { at: key, kind, name } = side
  return {
    title: name,
    busy: `Lab is still answering about ${name}.`,
    agent: sideAgent(kind),
    state: () => toolStateOf(side),
    folders: (runner) => (runner === 'helper' ? [deskOf(key)] : []),
    forHelper() {
      mkdirSync(deskOf(key), { recursive: true })
      return {}
    },
  }
}
