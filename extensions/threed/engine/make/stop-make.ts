import { notBuilt } from '../not-built.ts'

/** Stops what is made of a model in this process. */
export function stopMake(id: string) {
  notBuilt('stopMake', id)
}
