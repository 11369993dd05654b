import { useEffect, useSyncExternalStore } from 'react'
import { changing } from '../../api/changing.ts'
import type { DrawnText } from './drawn-text.tsx'

/** What reads Markdown: a sixth of the window’s script, so it comes with the first text. */
const reader = changing<typeof DrawnText | undefined>(undefined)

/** Words written in Markdown, drawn as a reply’s. */
export function Markdown(props: {
  children: string
  /** More is still being written. */
  live?: boolean
}) {
  const { children, live } = props
  const Drawn = useSyncExternalStore(reader.onChange, reader.now, reader.now)
  useEffect(() => {
    if (!Drawn) bringMarkdown()
  }, [Drawn])
  return (
    <div className="k-md">
      {Drawn ? <Drawn text={children} live={live} /> : <p className="k-md-raw">{children}</p>}
    </div>
  )
}

/** Loads what draws Markdown while the words are still being read, so that they stand as they will. */
export function bringMarkdown() {
  void loadReader()
}

async function loadReader() {
  try {
    const { DrawnText } = await import('./drawn-text.tsx')
    reader.set(DrawnText)
  } catch {
    // The engine went away. Words can be read as they are, and the next ones ask again.
  }
}
