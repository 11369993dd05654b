import { memo } from 'react'
import { readLogo } from './read-logo.ts'

/** A logo as extension.ts holds it: a whole svg, or the inside of one on a 24 by 24 grid. */
export const Glyph = memo(function Glyph(props: { logo: string; size?: number }) {
  const { logo, size = 16 } = props
  const place = { className: 'k-glyph', style: { width: size, height: size } }
  const drawing = readLogo(logo)
  if ('picture' in drawing) return <img {...place} src={drawing.picture} alt="" />
  // biome-ignore lint/security/noDangerouslySetInnerHtml: readLogo lets only plain shapes through
  return <span {...place} aria-hidden dangerouslySetInnerHTML={{ __html: drawing.svg }} />
})
