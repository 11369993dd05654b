import { createContext, useContext } from 'react'
import type { Logo } from '#packages/contracts'
import type { ConnectorIdentity, Identity } from '#packages/engine'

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

/** Every mark on the screen asks for it. So the window reads it once, for all of them. */
export const KnownContext = createContext<KnownHere | undefined>(undefined)

export function useKnown(): KnownHere | undefined {
  return useContext(KnownContext)
}
