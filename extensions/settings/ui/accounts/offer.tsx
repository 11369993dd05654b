import type { ReactNode } from 'react'

/** One way to begin: whose it is, and beside it what to do. */
export function Offer(props: {
  mark?: ReactNode
  name: string
  line: string
  children: ReactNode
}) {
  const { mark, name, line, children } = props
  return (
    <section className="settings-offer" aria-label={name}>
      <header>
        {mark}
        <h2>{name}</h2>
        <p>{line}</p>
      </header>
      <div>{children}</div>
    </section>
  )
}
