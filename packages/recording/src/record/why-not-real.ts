import { Clock, Ids, Net } from '#packages/store/light.ts'
import type { PlayedWorld } from '../types/index.ts'

/** Why a recording wouldn’t hold what the real world answers, a line each. */
export function whyNotReal(world: PlayedWorld = {}): string[] {
  const reasons: [applies: unknown, why: string][] = [
    [!Net.real(), 'the net is swapped (a test’s fetch)'],
    [!Clock.real(), 'the clock is swapped'],
    [!Ids.real(), 'the ids are swapped'],
    [process.env.AI_MOCK, 'AI_MOCK is on (Studio’s hand-written play)'],
    [world.fetch, 'a hand-written net is the world'],
    [world.programs, 'hand-written programs are the world'],
    [world.bench, 'a hand-written bench is the world'],
    [Object.keys(world.helperBin ?? {}).length > 0, 'a hand-written helper is the world'],
    [world.whatsapp, 'a hand-written WhatsApp is the world'],
  ]
  return reasons.filter(([applies]) => applies).map(([, why]) => why)
}
