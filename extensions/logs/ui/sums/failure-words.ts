import { when } from '#packages/ui'
import type { FunctionFailures } from '../../engine/failures.ts'

/** "12 times, 3 got round, last Mon" */
export function timesWords(failures: Pick<FunctionFailures, 'count' | 'got' | 'last'>): string {
  const { count, got, last } = failures
  const moment = when(last)
  return [
    count > 1 ? `${count} times` : 'once',
    got > 0 && `${got} got round`,
    count > 1 && moment !== 'now' ? `last ${moment}` : moment,
  ]
    .filter(Boolean)
    .join(', ')
}

/** The models that made the calls, with how many where there were several. */
export function modelWords(models: FunctionFailures['models']): string {
  return models.map(({ name, count }) => (count > 1 ? `${name} (${count})` : name)).join(', ')
}
