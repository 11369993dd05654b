import { badInput, missing, present } from '#packages/contracts'
import { toolById } from '../../catalogue/tools.ts'
import { keepOwn } from '../play/settings/change-setting.ts'
import { shareOf } from '../shelf/settings.ts'
import { readShelf } from '../shelf/shelf-file.ts'
import { lab } from '../state/lab.ts'
import type { FileInfo } from '../types/files.ts'

const SHARES = ['split', 'consoleSplit'] as const

/** Where the person put the lines between the panes of a tool’s file view. */
export function editorSettings(tool?: string): FileInfo['settings'] {
  const own = tool === undefined ? undefined : readShelf(lab().root).settings?.[tool]
  return present({ split: own?.split, consoleSplit: own?.consoleSplit })
}

/** Keeps such a line’s share, from 0 to 1; with null the view’s usual one counts again. */
export function keepShare(tool: string, key: string, share: unknown): FileInfo['settings'] {
  if (tool !== 'terminal' && !toolById(tool)) throw missing(`“${tool}” isn’t a tool of Lab’s.`)
  const line = SHARES.find((one) => one === key)
  if (!line) {
    throw badInput(`“${key}” isn’t one of a file view’s lines: split or consoleSplit.`)
  }
  const part = shareOf(share)
  if (part === undefined && share !== null) {
    throw badInput('A line’s share is a number from 0 to 1, or null for the usual one.')
  }
  keepOwn(tool, { [line]: part === undefined ? undefined : Math.round(part * 1000) / 1000 })
  return editorSettings(tool)
}
