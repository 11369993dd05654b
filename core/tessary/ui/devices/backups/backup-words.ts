import { count, inWords, sizeWords } from '#packages/contracts'
import { momentWords } from '../../moment-words.ts'

interface Backup {
  n: number
  at?: number
  size?: number
  holds?: { friends: number; groups: number; chats: number }
}

/** "Backup 3, 12 May, 2 friends, 1 group and 4 chats, 1.2 MB" */
export function backupWords({ n, at, size, holds }: Backup): string {
  return [
    `Backup ${n}`,
    at !== undefined && momentWords(at),
    holds &&
      inWords([
        count(holds.friends, 'friend'),
        count(holds.groups, 'group'),
        count(holds.chats, 'chat'),
      ]),
    size !== undefined && sizeWords(size),
  ]
    .filter(Boolean)
    .join(', ')
}
