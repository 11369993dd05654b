/** Words written in Markdown, drawn as a reply’s. */
export function Markdown(props: {
  children: string
  /** More is still being written. */
  live?: boolean
}) {
  return <div className="k-md">{props.children}</div>
}
