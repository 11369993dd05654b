import { Words } from '#packages/parts/src/message/index.ts'
import type { MessageShown } from '../views.ts'

/** What an automation wrote for somebody: never as their own words. */
export function Notice({ notice }: { notice: NonNullable<MessageShown['notice']> }) {
  const { title, text, press } = notice
  return (
    <div className="tessary-notice">
      <small>A notice from an automated system</small>
      <b>{title}</b>
      <Words text={text} />
      {press && /^https:\/\//i.test(press.link) && (
        <a
          className="k-btn sm"
          href={press.link}
          target="_blank"
          rel="noreferrer"
          title={press.link}
        >
          {press.label}
        </a>
      )}
    </div>
  )
}
