import type { LibraryModel } from '#packages/models'
import { design } from '../store/design.ts'
import type { ChoiceGroup, ChoiceRow, WhoChoices } from '../types/who.ts'
import { choices, isRow, withDefault } from './choices.ts'
import { drawsSvg, svgPrice, vectorModels, vectorRun } from './vector-models.ts'

/** Who can draw an SVG: the models that answer with one, then whoever can draw it by hand. */
export function svgChoices(screens: WhoChoices = choices()): WhoChoices {
  const vector: ChoiceGroup = { id: 'svg', label: 'For SVG', rows: vectorModels().map(vectorRow) }
  const byHand = screens.groups
    .map((group) => ({ ...group, rows: group.rows.filter(byItsHand) }))
    .filter(({ id, rows }) => id === 'plan' || rows.length > 0)
  const groups = [...(vector.rows.length > 0 ? [vector] : []), ...byHand]

  const row = usualRow(vector.rows, byHand, screens.default)
  const usual = row ? { by: row.by, model: row.model } : null
  return { groups: withDefault(groups, usual), default: usual }
}

function usualRow(vector: ChoiceRow[], byHand: ChoiceGroup[], screens: WhoChoices['default']) {
  const able = byHand.flatMap(({ rows }) => rows).filter(({ off }) => !off)
  const claude = able.filter(({ by }) => by === 'claude-code')
  return (
    vector.find(({ off }) => !off) ??
    claude.find((row) => screens && isRow(row, screens)) ??
    claude[0] ??
    able[0]
  )
}

function byItsHand({ by, model }: ChoiceRow) {
  return by !== 'builtin' || drawsSvg(design().e.models.library.get(model))
}

function vectorRow(model: LibraryModel): ChoiceRow {
  const { id, name, logo, line } = model
  const run = vectorRun(model)
  const price = svgPrice(model)
  return {
    // A design keeps who drew it by the run.
    by: 'builtin',
    model: run?.id ?? id,
    name,
    logo,
    tier: 'paid',
    price,
    pill: `${name} · paid · ${price}`,
    provider: run?.providerName ?? 'OpenRouter',
    ...(line && { line }),
    ...(!run && { off: 'Connect OpenRouter in Settings › Accounts to draw with it' }),
  }
}
