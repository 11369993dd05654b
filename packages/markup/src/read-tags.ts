import {
  type DefaultTreeAdapterMap,
  defaultTreeAdapter,
  ErrorCodes,
  Parser,
  type Token,
  type TokenHandler,
  Tokenizer,
} from 'parse5'

export interface Tag {
  /** In lower case, without its prefix: "script" of `<x:Script>`. */
  name: string
  prefix?: string
  kind: 'start' | 'end' | 'empty'
  start: number
  end: number
  /** Of a start tag: where its element ends. One that isn’t ended goes up to the next tag. */
  elementEnd: number
  attributes: Attribute[]
  /** What stands between this tag and the next, with its references resolved. */
  text: string
}

export interface Attribute {
  /** In lower case, without its prefix. */
  name: string
  prefix?: string
  /** With its references resolved. */
  value: string
  start: number
  end: number
}

/** A text as its tags. All places are offsets into it. */
export interface Reading {
  tags: Tag[]
  /** Comments, instructions and document types. */
  notes: { start: number; end: number }[]
  /** Where a tag begins that the text doesn’t end. */
  unfinished?: number
}

/** A page opens all elements that a paragraph left unclosed again in the next: 80 KB make millions. */
const MOST_ELEMENTS = 200_000

/**
 * As a browser reads a page, where a `style` or a `textarea` holds no tags; undefined when it would
 * make more elements of it than anybody means.
 */
export function readAsPage(text: string): Reading | undefined {
  const full = new Error('too many elements')
  let elements = 0
  const treeAdapter: typeof defaultTreeAdapter = {
    ...defaultTreeAdapter,
    createElement(...its) {
      if (++elements > MOST_ELEMENTS) throw full
      return defaultTreeAdapter.createElement(...its)
    },
  }
  const parser = new Parser<DefaultTreeAdapterMap>({ treeAdapter })
  const { reading, handler } = noting(text, parser)
  parser.tokenizer = new Tokenizer({ sourceCodeLocationInfo: true }, handler)
  try {
    parser.tokenizer.write(text, true)
  } catch (error) {
    if (error === full) return undefined
    throw error
  }
  endElements(reading.tags, text.length)
  return reading
}

/** As a browser reads an XML file, where whatever looks like a tag is one. */
export function readAsFile(text: string): Reading {
  const { reading, handler } = noting(text)
  const tokenizer = new Tokenizer({ sourceCodeLocationInfo: true }, handler)
  tokenizer.write(text, true)
  endElements(reading.tags, text.length)
  return reading
}

/** Notes each token before the parser, which may change it, takes it. */
function noting(
  text: string,
  parser?: Parser<DefaultTreeAdapterMap>,
): { reading: Reading; handler: TokenHandler } {
  const reading: Reading = { tags: [], notes: [] }
  let lastEnd = 0

  const addTag = (token: Token.TagToken, kind: Tag['kind']) => {
    const { start, end } = placeOf(token)
    const attributes = token.attrs.map(({ name, value }) => {
      const place = token.location?.attrs?.[name]
      return { ...split(name), value, start: place?.startOffset ?? 0, end: place?.endOffset ?? 0 }
    })
    const tag: Tag = {
      ...split(token.tagName),
      kind,
      start,
      end,
      elementEnd: end,
      attributes,
      text: '',
    }
    reading.tags.push(tag)
    lastEnd = end
    return tag
  }
  const addNote = (token: Token.CommentToken | Token.DoctypeToken) => {
    const place = placeOf(token)
    reading.notes.push(place)
    lastEnd = place.end
  }
  const addText = ({ chars }: Token.CharacterToken) => {
    const tag = reading.tags.at(-1)
    if (tag) tag.text += chars
  }

  const handler: TokenHandler = {
    onStartTag(token) {
      const tag = addTag(token, 'start')
      parser?.onStartTag(token)
      // In a page most elements go on behind a "/>".
      if (token.selfClosing && (!parser || token.ackSelfClosing)) tag.kind = 'empty'
    },
    onEndTag(token) {
      addTag(token, 'end')
      parser?.onEndTag(token)
    },
    onComment(token) {
      addNote(token)
      parser?.onComment(token)
    },
    onDoctype(token) {
      addNote(token)
      parser?.onDoctype(token)
    },
    onCharacter(token) {
      addText(token)
      parser?.onCharacter(token)
    },
    onWhitespaceCharacter(token) {
      addText(token)
      parser?.onWhitespaceCharacter(token)
    },
    onNullCharacter(token) {
      addText(token)
      parser?.onNullCharacter(token)
    },
    onEof(token) {
      parser?.onEof(token)
    },
    onParseError({ code }) {
      if (code !== ErrorCodes.eofInTag) return
      reading.unfinished = lastEnd + text.slice(lastEnd).search(/<[/a-z]/i)
    },
  }
  return { reading, handler }
}

function endElements(tags: Tag[], length: number) {
  const open = new Map<string, Tag[]>()
  for (const [index, tag] of tags.entries()) {
    const starts = open.get(tag.name) ?? []
    open.set(tag.name, starts)
    if (tag.kind === 'start') {
      starts.push(tag)
      tag.elementEnd = tags[index + 1]?.start ?? length
    }
    const start = tag.kind === 'end' ? starts.pop() : undefined
    if (start) start.elementEnd = tag.end
  }
}

function placeOf({ location }: Token.Token) {
  return { start: location?.startOffset ?? 0, end: location?.endOffset ?? 0 }
}

function split(name: string) {
  const colon = name.lastIndexOf(':')
  return colon < 0 ? { name } : { name: name.slice(colon + 1), prefix: name.slice(0, colon) }
}
