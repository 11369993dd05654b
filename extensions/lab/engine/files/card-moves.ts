import { inTurn } from '#packages/contracts'
import { perEngine } from '#packages/engine'

/**
 * What moves or throws away untitled files goes one at a time: while a database is kept its card stops, and
 * whoever closed the card then would take the file away before it has moved.
 */
export const cardMoves = perEngine(() => inTurn())
