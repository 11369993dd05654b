import type { ReactNode } from 'react'

/** A box on the Stage. Rows in it are parted by hairs. */
export function Card(props: {
  title?: string
  /** Stands at the end of the title, such as a press or a pill. */
  aside?: ReactNode
  children?: ReactNode
}) {
  const { title, aside, children } = props
  return (
    <section className="k-card">
      {(title || aside) && (
        <header>
          {title && <h3>{title}</h3>}
          {aside}
        </header>
      )}
      {children}
    </section>
  )
}
