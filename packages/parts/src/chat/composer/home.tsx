import type { ReactNode } from 'react'
import { AgentPane } from './agent-pane.tsx'
import type { AgentThread } from './agent-thread.ts'

/** A home with its agent: its head, the composer in the middle, the thread and the cards under it. */
export function Home(
  props: AgentThread & {
    title: string
    line?: string
    placeholder?: string
    children?: ReactNode
  },
) {
  const { title, line, children, ...thread } = props
  return (
    <>
      <h1>{title}</h1>
      {line && <p>{line}</p>}
      <AgentPane {...thread} />
      {children}
    </>
  )
}
