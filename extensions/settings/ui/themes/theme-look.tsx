import type { CSSProperties } from 'react'
import { CODE_PARTS, COLOUR_KEYS, type Look, type ThemeColours } from '#packages/contracts'

const SCHEMES = { dark: 'dark', light: 'light', mac: 'light dark' }

/** The window in a theme’s colours, small. */
export function ThemeLook({ look, colours }: { look: Look; colours: ThemeColours }) {
  const style: Record<string, string | undefined> = { colorScheme: SCHEMES[look] }
  // The system’s own stand in for a theme that follows the computer.
  for (const key of COLOUR_KEYS) style[`--${key}`] = colours[key]
  style['--ground'] ??= 'Canvas'
  style['--ink'] ??= 'CanvasText'
  return (
    <span className="settings-look" style={style as CSSProperties} aria-hidden>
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
