import { notHereYet } from '../not-here-yet.ts'
import type { ShownHelper } from '../types.ts'

/** The driven helpers as Code shows them. */
export async function catalogue(_options: { fresh?: boolean } = {}): Promise<ShownHelper[]> {
  return notHereYet('catalogue')
}

export async function act(
  _id: string,
  _what: 'install' | 'update' | 'sign-in' | 'cancel',
): Promise<ShownHelper[]> {
  return notHereYet('act')
}

export async function answerCode(_id: string, _code: string): Promise<ShownHelper[]> {
  return notHereYet('answerCode')
}

/** The person has finished with an ended setup. */
export async function doneWith(_id: string): Promise<ShownHelper[]> {
  return notHereYet('doneWith')
}
