import { notHereYet } from '../not-here-yet.ts'
import type { Serve } from '../types.ts'

/** Offers tools to a coding helper over the Model Context Protocol, for the length of a turn. */
export const serve: Serve = async () => notHereYet('the tool server')
