import { isEmpty } from '../../shelf/settings.ts'

/** What tools have, with one tool’s changed, or gone when it is empty; undefined when nothing is left. */
export function changedFor<Value extends object>(
  all: Record<string, Value> | undefined,
  tool: string,
  next: Value | undefined,
): Record<string, Value> | undefined {
  const { [tool]: _before, ...others } = all ?? {}
  const changed = next && !isEmpty(next) ? { ...others, [tool]: next } : others
  return isEmpty(changed) ? undefined : changed
}
