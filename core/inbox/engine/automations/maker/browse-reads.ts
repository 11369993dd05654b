import { LABEL_CHANGES } from '../../../agent/automations/maker.ts'
import { inbox } from '../../bound.ts'
import { declared } from '../events/declared-events.ts'

/** What the maker may call in a turn: reads of the Inbox and of the origins, and changes of labels. */
export function browseReads(): string[] {
  const { registry, known } = inbox().e
  const connectors = known.connectors.filter((connector) => connector.inbox)
  const ids = connectors.map(({ id }) => id)
  const owners = [
    'inbox',
    ...ids,
    ...connectors.flatMap(({ prefixes = [] }) => prefixes),
    ...Object.values(declared()).map(({ origin }) => origin),
  ]
  const reads = registry
    .list({ tier: ['read'] })
    .filter(({ effect }) => effect.every((each) => each === 'reads'))
    .filter(
      ({ name, needs = [] }) =>
        owners.some((owner) => name.startsWith(`${owner}.`)) ||
        needs.some((id) => ids.includes(id)),
    )
    .map(({ name }) => name)
  const changes = LABEL_CHANGES.filter((name) => registry.get(name))
  return [...new Set([...reads, ...changes])].sort()
}
