import { memo } from 'react'
import { linkParts } from './link-parts.ts'

/** What somebody wrote: text with its line breaks, never markup. Addresses on the web are links. */
export const Words = memo(function Words({ text }: { text: string }) {
  return (
    <div className="p-words">
      {linkParts(text.trim()).map(({ text: words, link }, at) =>
        link ? (
          <a key={at} href={link} target="_blank" rel="noreferrer">
            {words}
          </a>
        ) : (
          <span key={at}>{words}</span>
        ),
      )}
    </div>
  )
})
