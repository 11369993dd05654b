import { helpersAtWork, perEngine } from '#packages/engine'
import { design } from '../store/design.ts'

/** The coding helpers that draw. */
export const drawingHelpers = perEngine(() =>
  helpersAtWork({ app: 'design', state: design().h.state }),
)
