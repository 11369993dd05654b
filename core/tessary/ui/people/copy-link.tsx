import { Btn, bridge, Failed, MARKS, Mark, say, usePress } from '#packages/ui'

/** A link that somebody else is to get: copied, or shared where the desktop shell can. */
export function CopyLink(props: {
  link: string
  /** "Invite link" */
  label: string
  /** Its press isn’t the main one of the page. */
  quiet?: boolean
  /** It has left this page: the engine keeps it from now on. */
  onGiven(): Promise<unknown>
}) {
  const { link, label, quiet, onGiven } = props
  const { press, busy, problem } = usePress()

  async function copy() {
    await navigator.clipboard.writeText(link)
    await onGiven()
    say({ line: 'Copied. Send it to them any way you like.' })
  }
  async function share(shareLink: NonNullable<typeof bridge.share>) {
    if (await shareLink({ url: link })) await onGiven()
  }
  const { share: shareLink } = bridge
  return (
    <>
      <div className="tessary-link">
        <input readOnly aria-label={label} value={link} onFocus={({ target }) => target.select()} />
        <Btn kind={quiet ? undefined : 'go'} on={!busy} onClick={() => press(copy)}>
          <Mark mark={MARKS.COPY} size={14} /> Copy
        </Btn>
        {shareLink && (
          <Btn on={!busy} onClick={() => press(() => share(shareLink))}>
            Share
          </Btn>
        )}
      </div>
      <Failed problem={problem} />
    </>
  )
}
