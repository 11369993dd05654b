import { badInput } from '#packages/contracts'
import { platformWords } from '#packages/os'
import type { Attached } from './thread.ts'

/** What a phone is told about a session that may change things. */
export const PHONE_SAYS = {
  atWork:
    'It is at work on your computer with leave to change things there: say this on your computer, or once it has finished.',
  cloud:
    'It works in Claude’s cloud, which changes your repository: carry it on from your computer.',
} as const

/** Nothing of this computer goes to Claude’s cloud but words. */
export function cloudWordsOnly({ files = [], images = [] }: Attached): void {
  if (files.length === 0 && images.length === 0) return
  throw badInput(
    `Claude’s cloud can’t read files on this ${platformWords().computer}. Send the words alone, or start it Here.`,
  )
}
