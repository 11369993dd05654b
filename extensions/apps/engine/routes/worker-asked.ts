import { type By, EFFORTS, isRecord, present } from '#packages/contracts'

/**
 * The worker that a request names: by its `by`, else by a `model` as the picker gives it. Undefined
 * when it names none; `helpers` are the ids of the coding helpers.
 */
export function workerAsked(
  body: Record<string, unknown>,
  helpers: readonly string[],
): By | undefined {
  const effort = effortOf(body.effort)
  if (isRecord(body.by)) {
    const { helper, model, effort: own } = body.by
    const by: By = present({
      helper: wordIn(helper),
      model: wordIn(model),
      effort: effortOf(own) ?? effort,
    })
    return Object.keys(by).length > 0 ? by : undefined
  }

  const model = wordIn(body.model)
  if (!model) return effort && { effort }
  const [helper = '', ...rest] = model.split('/')
  if (rest.length > 0 && helpers.includes(helper)) return { helper, model: rest.join('/') }
  return present({ helper: 'builtin', model, effort })
}

function effortOf(value: unknown) {
  return EFFORTS.find((effort) => effort === value)
}

function wordIn(value: unknown) {
  return (typeof value === 'string' && value.trim()) || undefined
}
