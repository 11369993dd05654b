import { TessaryError } from '#packages/contracts'
import {
  HOUSE_LINE,
  HOUSE_PROVIDER,
  type LibraryModel,
  type ModelsCore,
  ROLE_DEFAULTS,
  runId,
  runParts,
} from '#packages/models'

/** The decision model that the call names, else the person’s, else the shipped one. */
export function chooseJudge({ library, who }: ModelsCore, asked?: string): LibraryModel {
  const judgeId = asked || who.modelFor('judge')
  const parts = judgeId ? runParts(judgeId) : undefined
  if (parts && parts.provider !== HOUSE_PROVIDER) {
    throw new TessaryError(`${HOUSE_LINE}.`, {
      fix: `Name the model through OpenRouter (${runId(HOUSE_PROVIDER, parts.model)}).`,
      status: 400,
    })
  }

  const model = judgeId
    ? library.resolve(judgeId)
    : library.get(library.forRole('judge')?.model ?? ROLE_DEFAULTS.judge)
  if (model) return model
  throw new TessaryError(`There is no decision model ${judgeId ?? ''} in your library.`, {
    status: 404,
  })
}
