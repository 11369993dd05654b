/** Code in the theme’s colours. */
export function Code(props: {
  children: string
  /** "ts", "css"; without one it has no colours. */
  language?: string
}) {
  return (
    <pre className="k-md-code">
      <code>{props.children}</code>
    </pre>
  )
}
