import { type CodingHelpers, HELPERS, type HelperRow } from '#packages/helpers'
import type { HelperSource, HelperState } from '#packages/models'

/** What the models core needs to know of each coding helper that the engine may offer. */
const PLAN = {
  'claude-code': { account: 'Claude', maker: 'anthropic', effort: true },
  codex: { account: 'OpenAI', maker: 'openai', effort: true },
} as const

type Planned = keyof typeof PLAN

/** The coding helpers on this computer, as the models core reads them. */
export function realHelpers(
  helpers: Pick<CodingHelpers, 'detect' | 'modelsNow' | 'takes'>,
  rows: readonly Pick<HelperRow, 'id' | 'name' | 'drive'>[] = HELPERS,
): HelperSource {
  /** The program that the last look found, by helper. */
  const programs = new Map<string, string>()

  return {
    list: () =>
      rows
        .filter(({ id, drive }) => drive === 'driven' && isPlanned(id))
        .map(({ id, name }) => ({
          id,
          name,
          logo: id,
          ...PLAN[id as Planned],
          models: helpers.modelsNow(id, programs.get(id)).models,
        })),

    async detect(id): Promise<HelperState> {
      const { state, bin } = await helpers.detect(id)
      if (state === 'not_installed') programs.delete(id)
      else if (bin) programs.set(id, bin)
      // What it takes only betters its list of models, so a failure leaves that as shipped.
      if (bin && isPlanned(id)) await helpers.takes(id, bin).catch(() => {})
      return state
    },
  }
}

function isPlanned(id: string): id is Planned {
  return Object.hasOwn(PLAN, id)
}
