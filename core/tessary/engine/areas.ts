import { backups } from './backups/area.ts'
import { carrying } from './carrying/area.ts'
import { chats } from './chats/area.ts'
import { device } from './device/area.ts'
import { frames } from './frames/area.ts'
import { friends } from './friends/area.ts'
import { groups } from './groups/area.ts'
import { joining } from './joining/area.ts'
import { leaving } from './leaving/area.ts'
import { pairing } from './pairing/area.ts'
import { phones } from './phones/area.ts'
import { recovery } from './recovery/area.ts'
import { talk } from './talk/area.ts'
import { threads } from './threads/area.ts'
import { todays } from './today/area.ts'
import type { Area } from './types/areas.ts'
import { shown } from './view/area.ts'
import { water } from './water/area.ts'

/**
 * The areas of the app, in the order in which they start and answer routes. They forget the other
 * way round: the last rest on the first.
 */
export const AREAS: readonly Area[] = [
  device,
  shown,
  frames,
  phones,
  joining,
  pairing,
  leaving,
  threads,
  todays,
  water,
  friends,
  chats,
  talk,
  groups,
  recovery,
  backups,
  carrying,
]
