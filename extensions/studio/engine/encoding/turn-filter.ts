import type { Turn } from '../types/media.ts'

/** Clockwise. */
const TURNS: Record<Turn, string[]> = {
  0: [],
  90: ['transpose=1'],
  180: ['transpose=1', 'transpose=1'],
  270: ['transpose=2'],
}

/** Filters that turn a picture clockwise, then mirror it left to right. */
export function turnFilter(rotate: Turn = 0, flip = false): string {
  return [...TURNS[rotate], ...(flip ? ['hflip'] : [])].join(',') || 'null'
}
