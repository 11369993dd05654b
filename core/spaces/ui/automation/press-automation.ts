import { request } from '#packages/ui'
import { pathOf } from '../views.ts'

/** Presses a route of one automation. The views hear of it by themselves. */
export function pressAutomation<Answer = unknown>(
  space: string,
  name: string,
  action: string,
  body?: object,
): Promise<Answer> {
  return request('POST', pathOf(space, 'automations', name, action), body)
}
