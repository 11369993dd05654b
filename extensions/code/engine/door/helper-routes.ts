import { badInput, messageOf } from '#packages/contracts'
import type { Door } from '#packages/engine'
import { act, answerCode, catalogue, doneWith } from '../assistants/shown.ts'
import { given, idIn, text } from './given.ts'

const SETUPS = ['install', 'update', 'sign-in', 'cancel'] as const

export function helperRoutes(door: Door) {
  door.get('/code/helpers', async (c) =>
    c.json(await catalogue({ fresh: c.req.query('fresh') === '1' })),
  )
  for (const what of SETUPS) {
    door.post(`/code/helpers/:id/${what}`, async (c) => c.json(await refusing(act(idIn(c), what))))
  }
  door.post('/code/helpers/:id/code', async (c) => {
    const { code = '' } = await given(c, { code: text })
    return c.json(await refusing(answerCode(idIn(c), code)))
  })
  door.post('/code/helpers/:id/done', async (c) => c.json(await doneWith(idIn(c))))
}

/** What can’t be done is the request’s fault, whatever went wrong. */
function refusing<Answer>(work: Promise<Answer>): Promise<Answer> {
  return work.catch((error: unknown) => {
    throw badInput(messageOf(error))
  })
}
