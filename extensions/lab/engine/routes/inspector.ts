import { diskFiles } from '#packages/store'
import { ownDir } from '../places/folders.ts'
import { recordOf } from '../places/records.ts'

const FILE = 'inspector.json'

/** Whether the window shows an experiment’s turns step by step, beside its chat. */
export function isInspected(pile: string): boolean {
  return filesOf(pile).exists(FILE)
}

export function showInspector(pile: string, open: boolean) {
  if (open) filesOf(pile).writeJson(FILE, { open })
  else filesOf(pile).remove(FILE)
}

const filesOf = (pile: string) => diskFiles(ownDir(recordOf(pile)))
