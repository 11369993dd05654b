import { notBuilt } from '../../not-built.ts'
import type { EditorSettings } from '../../types/shelf.ts'

/** Changes some of the code editor’s settings; gives them all. */
export function keepEditor(change: unknown): Required<EditorSettings> {
  return notBuilt('the editor’s settings', change)
}
