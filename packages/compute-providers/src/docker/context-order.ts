import { isRecord, parseJson } from '#packages/contracts'

const GROUPS = [/^colima$/, /^colima-/, /^desktop-linux$/, /^default$/]

/** The contexts to try, in this order, from `docker context ls --format json`. */
export function contextOrder(printed: string): string[] {
  const contexts = printed
    .split('\n')
    .map(parseJson)
    .filter((context) => isRecord(context) && !context.Error)
    .map((context) => String((context as { Name?: unknown }).Name ?? ''))
  return GROUPS.flatMap((group) => contexts.filter((name) => group.test(name)))
}
