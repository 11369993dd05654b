import { fixed } from '#packages/media'
import type { FilterGraph } from '../../encoding/encode-graph.ts'
import type { VideoSource } from './video-source.ts'

interface OneLoop {
  inputs: string[]
  /** Its picture comes out as `[lv]`, its sound as `[la]`. */
  chains: string[]
  /** Of one time through. */
  seconds: number
}

/** The graph of a loop that is played so many times. */
export function repeatLoop(
  { inputs, chains, seconds }: OneLoop,
  times: number,
  { sound }: VideoSource,
): FilterGraph {
  const all = Array.from({ length: times }, (_, index) => index)
  const labels = (name: string) => all.map((index) => `[${name}${index}]`).join('')
  const each = all.map((index) => (sound ? `[rv${index}][ra${index}]` : `[rv${index}]`)).join('')
  const graph = [...chains, `[lv]split=${times}${labels('rv')}`]
  if (sound) graph.push(`[la]asplit=${times}${labels('ra')}`)
  graph.push(`${each}concat=n=${times}:v=1:a=${sound ? '1[v][a]' : '0[v]'}`)
  return { inputs, graph: graph.join(';'), sound, seconds: seconds * times }
}

/** Has a sound end with its picture: it goes on in silence, or is cut off. */
export function asLongAs(seconds: number): string {
  return `apad,atrim=duration=${fixed(seconds, 3)}`
}
