type Detail = Record<string, unknown>

/** Its texts come in pieces that are joined. */
const JOINED = new Set(['text', 'summary'])

/** Merges streamed pieces of reasoning into the details that they belong to. */
export function detailsInto(details: Detail[], pieces: unknown) {
  if (!Array.isArray(pieces)) return
  for (const piece of pieces) {
    if (typeof piece !== 'object' || piece === null || Array.isArray(piece)) continue
    const detail =
      typeof piece.index === 'number' &&
      details.find(({ index, type }) => index === piece.index && type === piece.type)
    if (detail) merge(detail, piece)
    else details.push({ ...piece })
  }
}

function merge(detail: Detail, piece: Detail) {
  for (const [key, value] of Object.entries(piece)) {
    if (value === null || value === undefined || value === '') continue
    const old = detail[key]
    const goesOn = JOINED.has(key) && typeof old === 'string' && typeof value === 'string'
    detail[key] = goesOn ? old + value : value
  }
}
