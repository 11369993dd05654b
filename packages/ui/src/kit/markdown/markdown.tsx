import { memo, useMemo } from 'react'
import { blocksOf, type LinkNames, tokensOf } from './blocks.ts'
import { drawBlocks } from './draw-blocks.tsx'
import { withoutHalfMarks } from './half-written.ts'

/** Words written in Markdown, drawn as a reply’s. */
export function Markdown(props: {
  children: string
  /** More is still being written. */
  live?: boolean
}) {
  const { children, live } = props
  const text = live ? withoutHalfMarks(children) : children
  const { blocks, links } = useMemo(() => blocksOf(text), [text])
  const names = JSON.stringify(links)
  return (
    <div className="k-md">
      {blocks.map((block, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
        <Block key={at} names={names}>
          {block}
        </Block>
      ))}
    </div>
  )
}

/** Remembered by its text: while a reply is written, only its last block is drawn again. */
const Block = memo(function Block({ children, names }: { children: string; names: string }) {
  const tokens = tokensOf(children, JSON.parse(names) as LinkNames)
  return tokens ? drawBlocks(tokens) : <p className="k-md-raw">{children}</p>
})
