import type { ReactNode } from 'react'
import { Glyph } from '#packages/ui'

/** The head of an extension’s page, with its presses at the end. */
export function Title(props: { logo: string; name: string; line: string; children?: ReactNode }) {
  const { logo, name, line, children } = props
  return (
    <header className="apps-title">
      <Glyph logo={logo} size={32} />
      <div>
        <h1>{name}</h1>
        <p>{line}</p>
      </div>
      <div className="apps-presses">{children}</div>
    </header>
  )
}
