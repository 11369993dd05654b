import { Lexer, type Token, Tokenizer, type Tokens } from 'marked'

/** Nobody writes a longer paragraph; what looks for its stars would take minutes on some. */
const MOST_LETTERS = 10_000

/** Reads Markdown in a time, and into a size, that its length allows, whoever wrote it. */
export class BoundedLexer extends Lexer {
  constructor() {
    super({ gfm: true, tokenizer: new BoundedTables() })
  }

  override inlineTokens(src: string, tokens: Token[] = []): Token[] {
    if (src.length <= MOST_LETTERS) return super.inlineTokens(src, tokens)
    tokens.push({ type: 'text', raw: src, text: src, escaped: false })
    return tokens
  }
}

/** Each row is filled up to the width of the first: a short text could come to millions of cells. */
class BoundedTables extends Tokenizer {
  override table(src: string): Tokens.Table | undefined {
    const end = src.search(/\n[ \t]*\n/)
    const rows = (end === -1 ? src : src.slice(0, end)).split('\n')
    const letters = rows.reduce((sum, row) => sum + row.length + 1, 0)
    const columns = rows[0]?.split('|').length ?? 0
    return columns * rows.length > 2 * letters ? undefined : super.table(src)
  }
}
