import { useEffect, useState } from 'react'
import { bridge } from '#packages/ui'

/** How far the desktop shell is with a newer version. */
export interface ShellUpdate {
  /** This build can bring itself up to date. */
  can: boolean
  /** It takes versions alone that their makers signed. */
  signedOnly: boolean
  at: 'idle' | 'getting' | 'ready' | 'failed'
  /** From 0 to 100. */
  pct: number
  /** A ready one goes in when the app quits. */
  onQuit: boolean
  version?: string
  /** Why the last try failed. */
  why?: string
  /** The folder that can’t be written. */
  place?: string
}

/** Undefined in a browser. */
export function useShellUpdate(): [
  ShellUpdate | undefined,
  (update: ShellUpdate | undefined) => void,
] {
  const [update, setUpdate] = useState<ShellUpdate>()
  useEffect(() => {
    void bridge.updates?.state().then((state) => setUpdate(state as ShellUpdate))
    return bridge.updates?.onChange((state) => setUpdate(state as ShellUpdate))
  }, [])
  return [update, setUpdate]
}

const REASONS: Record<string, string> = {
  feed: 'What the site tells of the newer version couldn’t be proven, so nothing was taken.',
  mismatch: 'What came isn’t what was announced, so it was thrown away.',
  translocated: 'Move The Tessary to Applications, open it there, and get it again.',
  password: 'It wasn’t let in without your password. Try again.',
  refused: 'Your computer didn’t let it in. Try again.',
}

/** Why a newer version isn’t in place. */
export function whyNot({ why, place, at }: ShellUpdate): string | undefined {
  if (why === 'unwritable') return `${place ?? 'Its place'} can’t be changed by you.`
  if (why) return REASONS[why] ?? `It couldn’t be put in place (${why}).`
  return at === 'failed' ? 'It couldn’t be got.' : undefined
}
