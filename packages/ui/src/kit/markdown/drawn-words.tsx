import type { MarkedToken, Token } from 'marked'
import type { ReactNode } from 'react'
import { withCharacters } from './character-references.ts'
import { Link, Picture } from './link.tsx'

/** The words of a line with what is strong, code or a link in them. Markup is text like any other. */
export function Words({ tokens }: { tokens: readonly Token[] }) {
  return (tokens as readonly MarkedToken[]).map((token, at) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a text grows at its end
    <Word key={at} token={token} />
  ))
}

function Word({ token }: { token: MarkedToken }): ReactNode {
  switch (token.type) {
    case 'text':
      return token.tokens ? <Words tokens={token.tokens} /> : withCharacters(token.text)
    case 'strong':
      return (
        <strong>
          <Words tokens={token.tokens} />
        </strong>
      )
    case 'em':
      return (
        <em>
          <Words tokens={token.tokens} />
        </em>
      )
    case 'del':
      return <Struck raw={token.raw} tokens={token.tokens} />
    case 'codespan':
      return <code>{token.text}</code>
    case 'br':
      return <br />
    case 'link':
      return (
        <Link href={token.href}>
          {token.autolink ? token.text : <Words tokens={token.tokens} />}
        </Link>
      )
    case 'image':
      return <Picture href={token.href} name={withCharacters(token.text)} />
    case 'checkbox':
      return <input type="checkbox" checked={token.checked} disabled aria-label="Done" />
    case 'escape':
      return token.text
    case 'html':
      // The one way to a new line within a table.
      return /^<br\s*\/?>$/i.test(token.text) ? <br /> : token.text
    default:
      return token.raw
  }
}

/** One tilde alone means “about” more often: “5~6 km, 7~8 km”. */
function Struck({ raw, tokens }: { raw: string; tokens: Token[] }) {
  const words = <Words tokens={tokens} />
  if (raw.startsWith('~~')) return <del>{words}</del>
  return <>~{words}~</>
}
