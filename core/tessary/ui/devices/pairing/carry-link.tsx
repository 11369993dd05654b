import { Btn, Failed, MARKS, Mark, say, usePress } from '#packages/ui'

/** A link that the person takes to another device of their own. */
export function CarryLink({ link, label }: { link: string; label: string }) {
  const { press, problem } = usePress()
  async function copy() {
    await navigator.clipboard.writeText(link)
    say({ line: 'Copied. Whoever has it can ask to join: take it to your own device only.' })
  }
  return (
    <>
      <div className="tessary-link">
        <input readOnly aria-label={label} value={link} onFocus={({ target }) => target.select()} />
        <Btn onClick={() => press(copy)}>
          <Mark mark={MARKS.COPY} size={14} /> Copy
        </Btn>
      </div>
      <Failed problem={problem} />
    </>
  )
}
