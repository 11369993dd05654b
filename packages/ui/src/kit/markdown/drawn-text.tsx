import { memo, useMemo } from 'react'
import { blocksOf, type LinkNames, tokensOf } from './blocks.ts'
import { drawBlocks } from './draw-blocks.tsx'
import { withoutHalfMarks } from './half-written.ts'

/** Words written in Markdown as paragraphs, lists and tables. `live`: more is still being written. */
export function DrawnText({ text, live }: { text: string; live?: boolean }) {
  const whole = live ? withoutHalfMarks(text) : text
  const { blocks, links } = useMemo(() => blocksOf(whole), [whole])
  const names = JSON.stringify(links)
  // The same ones while none comes: else each word would draw all blocks again.
  const steadyLinks = useMemo(
    (): LinkNames => Object.assign(Object.create(null), JSON.parse(names)),
    [names],
  )
  return blocks.map((block, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
    <Block key={at} links={steadyLinks}>
      {block}
    </Block>
  ))
}

/** Remembered by its text: while a reply is written, only its last block is drawn again. */
const Block = memo(function Block({ children, links }: { children: string; links: LinkNames }) {
  const tokens = tokensOf(children, links)
  return tokens ? drawBlocks(tokens) : <p className="k-md-raw">{children}</p>
})
