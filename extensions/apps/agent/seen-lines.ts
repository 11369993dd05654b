import { consoleLines } from '../engine/pictures/console-lines.ts'
import type { EyesAnswer } from '../engine/types/eyes.ts'

/** What a picture of the screen adds to the screen’s own line, and the lines under it. */
export function seenLines(picture?: EyesAnswer): { added: string; lines: string[] } {
  if (!picture) return { added: '', lines: [] }
  if (picture.file === undefined) return { added: '', lines: [picture.line] }
  const { file, errors, old } = picture
  if (old === 'stale') {
    const added = ` This turn’s one picture (${file}) is from before your last change under ui/; the next turn takes a new one.`
    return { added, lines: [] }
  }
  const again = old === 'again' ? ' (this turn’s one picture)' : ''
  return {
    added: ` Look at ${file} to see your screen as the person sees it${again}.`,
    lines: consoleLines(errors),
  }
}
