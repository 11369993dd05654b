import type { Logo } from '#packages/contracts'
import type { ConnectorIdentity, Identity } from '#packages/engine'
import { useRead } from './read.ts'

/** Who there is: names and logos. */
export interface KnownHere {
  extensions: Identity[]
  connectors: ConnectorIdentity[]
  logos: Record<string, Logo>
  /** A model provider’s id to its logo. */
  providers: Record<string, string>
  /** Ids of installed extensions that have a screen. */
  installed: string[]
  /** Ids of the person’s own extensions. */
  local: string[]
}

export function useKnown(): KnownHere | undefined {
  return useRead<KnownHere>('/identities', ({ kind }) => kind === 'setup').view
}
