import { bound } from './bound.ts'

/** The known service that is meant by its id or its name. A connector of the person’s own is none. */
export function serviceCalled(connector: string) {
  const { services, own } = bound()
  const { defOf, list } = services.catalogue
  const exact = defOf(connector)
  if (exact || own.get(connector)) return exact
  const words = connector.trim().toLowerCase()
  return defOf(words) ?? list().find(({ name }) => name.toLowerCase() === words)
}
