import type { ReactNode } from 'react'
import { KnownContext, type KnownHere } from './known.ts'
import { useRead } from './read.ts'

/** Lets everything in it know who there is. Its place is behind the door, as that must be open. */
export function Known({ children }: { children: ReactNode }) {
  const { view } = useRead<KnownHere>('/identities', ({ kind }) => kind === 'setup')
  return <KnownContext value={view}>{children}</KnownContext>
}
