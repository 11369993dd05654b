import { sizeWords } from '#packages/contracts'
import type { ShownAttachment } from '#packages/engine'
import { MARKS, Mark, source } from '#packages/ui'

const MARK_OF: Record<string, string> = {
  picture: MARKS.PICTURE,
  video: MARKS.VIDEO,
  sound: MARKS.SOUND,
}

/** What a message carries: pictures as such, the rest by name. A press opens it where it lies. */
export function Carried({ attachments }: { attachments?: readonly ShownAttachment[] }) {
  if (!attachments?.length) return
  return (
    <ul className="p-carried">
      {attachments.map((attachment, at) => (
        <li key={at}>
          <CarriedOne attachment={attachment} />
        </li>
      ))}
    </ul>
  )
}

function CarriedOne({ attachment }: { attachment: ShownAttachment }) {
  const { kind, name, size, link, pic, width, height } = attachment
  const label = name || `A ${kind}`
  const inside = pic ? (
    <img src={source(pic)} alt={label} title={label} width={width} height={height} loading="lazy" />
  ) : (
    <>
      <Mark mark={MARK_OF[kind] ?? MARKS.FILE} size={14} />
      <span>{label}</span>
      {size !== undefined && <small>{sizeWords(size)}</small>}
    </>
  )
  const className = pic ? 'p-carried-one pic' : 'p-carried-one'
  if (!link || !/^https?:/.test(link)) return <span className={className}>{inside}</span>
  return (
    <a className={className} href={link} target="_blank" rel="noreferrer">
      {inside}
    </a>
  )
}
