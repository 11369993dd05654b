import type { CSSProperties } from 'react'
import { CODE_PARTS, COLOUR_KEYS, type Look, type ThemeColours } from '#packages/contracts'

const SCHEMES = { dark: 'dark', light: 'light', mac: 'light dark' }

interface Coloured {
  look: Look
  colours: ThemeColours
}

/** A theme’s colours for one piece of the page. */
export function inColours({ look, colours }: Coloured): CSSProperties {
  const style: Record<string, string | undefined> = { colorScheme: SCHEMES[look] }
  for (const key of COLOUR_KEYS) style[`--${key}`] = colours[key]
  // The system’s own stand in for a theme that follows the computer.
  style['--ground'] ??= 'Canvas'
  style['--ink'] ??= 'CanvasText'
  return style as CSSProperties
}

/** The window in a theme’s colours, small. */
export function ThemeLook({ look, colours }: Coloured) {
  return (
    <span className="settings-look" style={inColours({ look, colours })} aria-hidden>
      <span className="settings-look-rail">
        <i style={{ background: 'var(--on)' }} />
        <i style={{ background: 'var(--waiting)' }} />
        <i style={{ background: 'var(--failed)' }} />
      </span>
      <span className="settings-look-stage">
        <i className="title" />
        <i />
        <i className="short" />
        <span>
          {CODE_PARTS.map((part) => (
            <i key={part} style={{ background: colours.code[part] ?? 'var(--ink)' }} />
          ))}
        </span>
      </span>
    </span>
  )
}
