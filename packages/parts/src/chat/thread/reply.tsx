import { Markdown } from '#packages/ui'

/** An answer, in Markdown. */
export function Reply(props: {
  children: string
  /** More is still being written. */
  live?: boolean
}) {
  return (
    <div className="c-reply">
      <Markdown live={props.live}>{props.children}</Markdown>
    </div>
  )
}
