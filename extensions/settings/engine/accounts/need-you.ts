import { notHereYet } from '../not-here-yet.ts'

/** Whether the OpenRouter account is ready, and how many accounts need the person. */
export async function needYou(): Promise<{ ready: boolean; needYou: number }> {
  return notHereYet('needYou')
}

export function ready(): boolean {
  return notHereYet('ready')
}
