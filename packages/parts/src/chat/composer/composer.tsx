import type { ReactNode } from 'react'

/** Where words are written, for a thread that a screen draws itself. */
export function Composer(props: {
  /** What the field is called, such as “Write to Chat”. */
  label?: string
  placeholder?: string
  /**
   * `model` is the person’s pick, `files` are paths. When what it answers fails, the words come
   * back and the failure stands under them.
   */
  onSend(words: string, by: { model: string; effort?: string }, files: string[]): unknown
  /** While a turn works: its press stops it, and Send tells it more. */
  onStop?(): void
  /** The name of the model that answers, where it can’t be picked any more. */
  model?: string
  /** Files can be attached. */
  files?: boolean
  /** Half-typed words are kept under it while the person is elsewhere. */
  keep?: string
  /** Stands beside the model, such as where it runs. */
  children?: ReactNode
}) {
  const { label = 'Write', placeholder } = props
  return <textarea className="c-write" aria-label={label} placeholder={placeholder} />
}
