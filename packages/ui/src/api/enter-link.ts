import { TessaryError } from '#packages/contracts'
import { notAnswering } from './door-failures.ts'
import { doorState } from './door-state.ts'
import { door } from './find-door.ts'
import { keepToken, tokenIn } from './token.ts'

/** Opens the closed door with the link that the terminal shows, as the person pasted it. */
export async function enterLink(pasted: string) {
  const token = tokenIn(pasted)
  const headers = { authorization: `Bearer ${token}` }
  const { status } = await fetch(`${door.url}/clock`, { headers }).catch(() => {
    throw notAnswering()
  })
  if (status === 401) throw new TessaryError('That isn’t the link of the engine that runs now.')
  keepToken(token)
  doorState.set('opening')
}
