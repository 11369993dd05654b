import { diskFree } from '../bench/disk-free.ts'
import { lab } from '../state/lab.ts'
import type { GoingPull } from '../types/pulls.ts'
import { goingPulls } from './going-pulls.ts'

/** Free bytes on the disk, less what the other pulls at work still bring: together they might fill it. */
export async function roomForPull(own?: GoingPull): Promise<number> {
  const free = await diskFree(lab().root)
  const others = [...goingPulls().values()].filter((pull) => pull !== own)
  const coming = others.reduce((sum, { plan, done }) => sum + Math.max(0, plan.bytes - done), 0)
  return Math.max(0, free - coming)
}
