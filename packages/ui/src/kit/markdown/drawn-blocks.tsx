import type { MarkedToken, Token, Tokens } from 'marked'
import type { ReactNode } from 'react'
import { Code } from './code.tsx'
import { Words } from './drawn-words.tsx'

/** What nests deeper than this stands as it was written: a page can’t be laid out without end. */
const DEEPEST = 24

interface Drawing {
  tokens: readonly Token[]
  depth?: number
}

/** Paragraphs, lists, tables and code, each as its element. */
export function Blocks({ tokens, depth = 0 }: Drawing) {
  return (tokens as readonly MarkedToken[]).map((token, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
    <Block key={at} token={token} depth={depth} />
  ))
}

function Block({ token, depth }: { token: MarkedToken; depth: number }): ReactNode {
  if (depth > DEEPEST) return <p className="k-md-raw">{token.raw}</p>
  switch (token.type) {
    case 'space':
    case 'def':
      return null
    case 'paragraph':
      return (
        <p>
          <Words tokens={token.tokens} />
        </p>
      )
    case 'heading':
      return <Heading token={token} />
    case 'code':
      return <Code language={/^[^\s:{,]+/.exec(token.lang ?? '')?.[0]}>{token.text}</Code>
    case 'blockquote':
      return (
        <blockquote>
          <Blocks tokens={token.tokens} depth={depth + 1} />
        </blockquote>
      )
    case 'list':
      return <List token={token} depth={depth} />
    case 'table':
      return <Table token={token} />
    case 'hr':
      return <hr />
    case 'html':
      return <p className="k-md-raw">{token.text.trimEnd()}</p>
    default:
      return <Words tokens={[token]} />
  }
}

/** The Stage’s own headings are above those of a text. */
function Heading({ token: { depth, tokens } }: { token: Tokens.Heading }) {
  const Name = depth === 1 ? 'h3' : depth === 2 ? 'h4' : 'h5'
  return (
    <Name>
      <Words tokens={tokens} />
    </Name>
  )
}

function List({ token, depth }: { token: Tokens.List; depth: number }) {
  const items = token.items.map((item, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
    <li key={at} className={item.task ? 'k-md-task' : undefined}>
      <Blocks tokens={item.tokens} depth={depth + 1} />
    </li>
  ))
  if (!token.ordered) return <ul>{items}</ul>
  return <ol start={token.start === '' ? undefined : token.start}>{items}</ol>
}

function Table({ token: { header, rows } }: { token: Tokens.Table }) {
  return (
    <div className="k-md-table">
      <table>
        <thead>
          <tr>{header.map(Cell)}</tr>
        </thead>
        <tbody>
          {rows.map((row, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
            <tr key={at}>{row.map(Cell)}</tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

function Cell({ header, align, tokens }: Tokens.TableCell, at: number) {
  const Name = header ? 'th' : 'td'
  return (
    <Name key={at} className={align ?? undefined}>
      <Words tokens={tokens} />
    </Name>
  )
}
