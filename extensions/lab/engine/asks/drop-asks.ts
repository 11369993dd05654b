import { lab } from '../state/lab.ts'

/**
 * Stops calls that name what is being removed and wait for the person, whoever made them: a yes would come
 * too late. `field` is the one of their input that names it.
 */
export function dropAsks(field: 'experiment' | 'id', value: string) {
  const { runs } = lab().e
  for (const { id, app, state, input } of runs.open()) {
    if (app === 'lab' && state === 'waiting' && Object(input)[field] === value) runs.stop(id)
  }
}
