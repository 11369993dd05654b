import { notHereYet } from '../not-here-yet.ts'
import type { ThemeChange } from '../types.ts'

/** Throws 400 for what a theme can’t take, and then changes nothing. */
export async function put(_id: string, _change: ThemeChange): Promise<void> {
  notHereYet('put')
}

/** Puts it back as its source gives it. */
export async function resetTheme(_id: string): Promise<void> {
  notHereYet('resetTheme')
}

/** Answers the copy’s id. */
export async function copy(_from: string): Promise<string> {
  return notHereYet('copy')
}

export async function duplicate(_id: string): Promise<string> {
  return notHereYet('duplicate')
}

/** A new theme, in use at once; answers its id. */
export async function newTheme(): Promise<string> {
  return notHereYet('newTheme')
}

/** `instead` is used from now on, where the theme is in use. */
export function remove(_id: string, _instead?: string): void {
  notHereYet('remove')
}
