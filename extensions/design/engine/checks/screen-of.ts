import { splitFile } from '#packages/parts/src/design/devices.ts'
import { screenId } from '../folder/screen-names.ts'
import type { DesignFile, ScreenEntry } from '../types/folder.ts'

/** The screen that a file under `src/screens` belongs to: its code or styles, for all or one family. */
export function entryOfFile({ screens }: DesignFile, file: string): ScreenEntry | undefined {
  if (!file.startsWith('src/screens/')) return undefined
  const shared = `src/screens/${splitFile(file).base}.tsx`
  return screens.find((screen) => screen.file === shared || screen.id === screenId(file))
}
