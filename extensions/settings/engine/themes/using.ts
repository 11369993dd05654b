import type { Theme } from '#packages/contracts'
import { notHereYet } from '../not-here-yet.ts'

/** This computer’s own pick. */
export function useTheme(_id: string): void {
  notHereYet('useTheme')
}

/** Drops the pick, for the theme that all devices share. */
export function useSame(): void {
  notHereYet('useSame')
}

/** The shared theme, and when it was picked. */
export function sharedOf(): { id: string; at: number } {
  return notHereYet('sharedOf')
}

/** A phone’s pick; answers whether it was taken. */
export function sharedFrom(_id: unknown, _at: unknown): boolean {
  return notHereYet('sharedFrom')
}

/** The copies that a phone held; answers their new ids. */
export function handed(_from: unknown, _mine: unknown, _using: unknown): string[] {
  return notHereYet('handed')
}

/** The person’s themes as listed, the Tessary’s own last. */
export function mine(): Theme[] {
  return notHereYet('mine')
}
