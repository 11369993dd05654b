import { Glyph } from './glyph.tsx'

/** One of the kit’s own marks: `<Mark mark={MARKS.PENCIL} />`. */
export function Mark({ mark, size }: { mark: string; size?: number }) {
  return <Glyph logo={mark} size={size} />
}
