import type { Providers } from '../../providers/types.ts'

/** What the person calls a connection, made or not. */
export function providerName(providers: Pick<Providers, 'get' | 'def'>, id: string) {
  return providers.get(id)?.name ?? providers.def(id)?.name ?? id
}
