/** Members of a "delta" that never hold words. */
const NOT_WORDS = new Set([
  'type',
  'role',
  'id',
  'index',
  'finish_reason',
  'stop_reason',
  'object',
  'model',
])

/** A part of a text that the world writes bit by bit; it stands in its event in the text’s place. */
export class Piece {
  /** Which text it belongs to: a choice’s content, a tool call’s arguments. */
  readonly channel: string
  readonly text: string
  becomes: string

  constructor(channel: string, text: string) {
    this.channel = channel
    this.text = text
    this.becomes = text
  }

  toJSON(): string {
    return this.becomes
  }
}

/** Puts a `Piece` in the place of each such text of the event, and answers them. */
export function takePieces(event: object): Piece[] {
  const lead = ['index', 'output_index', 'content_index']
    .map((name) => [name, (event as Record<string, unknown>)[name]])
    .filter(([, place]) => typeof place === 'number')
    .map((counted) => counted.join('='))
    .join(',')
  return takeFrom(event as Record<string, unknown>, lead && `${lead} · `, false)
}

function takeFrom(holder: Record<string, unknown>, channel: string, inDelta: boolean): Piece[] {
  return Object.entries(holder).flatMap(([name, member]) => {
    const at = `${channel}${stepOf(holder, name, member)}`
    const isDelta = inDelta || name === 'delta'
    if (typeof member === 'object' && member !== null) {
      return takeFrom(member as Record<string, unknown>, at, isDelta)
    }
    if (typeof member !== 'string' || !isDelta || NOT_WORDS.has(name)) return []
    const piece = new Piece(at, member)
    holder[name] = piece
    return [piece]
  })
}

/** Items that count themselves come in any order. */
function stepOf(holder: object, name: string, member: unknown): string {
  if (!Array.isArray(holder)) return `.${name}`
  const { index } = Object(member) as { index?: unknown }
  return `[${typeof index === 'number' ? index : name}]`
}
