import type { ReactNode } from 'react'

/** How a home looks: its head, the composer in the middle of the Stage, and cards under it. */
export function HomeLayout(props: {
  title: string
  line?: string
  composer: ReactNode
  children?: ReactNode
}) {
  const { title, line, composer, children } = props
  return (
    <div className="c-write-home">
      <header>
        <h1>{title}</h1>
        {line && <p className="c-write-line">{line}</p>}
      </header>
      {composer}
      <div className="c-write-under">{children}</div>
    </div>
  )
}
