import { parseJson } from '#packages/contracts'
import type { ModelCall, WireDelta } from './types.ts'

/** A piece of a tool call, as a stream in the OpenAI chat-completions shape brings it. */
export interface CallPiece {
  index?: number
  id?: string | null
  function?: { name?: string | null; arguments?: string | null } | null
}

/** Puts the tool calls of one streamed answer together. */
export function callPieces() {
  const calls = new Map<number, ModelCall>()
  /** Where the pieces of an index go that stands for several calls. */
  const moved = new Map<number, number>()

  function placeOf({ index = 0, id, function: said }: CallPiece) {
    const place = moved.get(index) ?? index
    const call = calls.get(place)
    // Ollama numbers every call 0 (https://github.com/ollama/ollama/issues/15457), some services
    // number none. A new id alone is no new call: others give one to every piece.
    if (!call || !id || id === call.id || !said?.name || !isWhole(call)) return place
    const next = Math.max(...calls.keys()) + 1
    moved.set(index, next)
    return next
  }

  return {
    /** Gives what of the piece is new: an id replaces the one before, the texts go on. */
    add(piece: CallPiece): WireDelta {
      const index = placeOf(piece)
      const { id } = piece
      const name = piece.function?.name
      const args = piece.function?.arguments
      const call = calls.get(index) ?? { id: '', name: '', arguments: '' }
      calls.set(index, call)
      if (id) call.id = id
      call.name += name ?? ''
      call.arguments += args ?? ''
      const changes = { ...(id && { id }), ...(name && { name }), ...(args && { arguments: args }) }
      return { call: { index, ...changes } }
    },
    /** In the order of their index. */
    list: () => [...calls].sort(([a], [b]) => a - b).map(([, call]) => call),
  }
}

function isWhole({ arguments: text }: ModelCall) {
  return parseJson(text) !== undefined
}
