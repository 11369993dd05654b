import { z } from 'zod'
import { isRecord } from './is-record.ts'

/**
 * The kinds of cards that show the results of a Lab experiment. Each schema lists its
 * fields in the order in which a card is checked, so the order decides which of several
 * misfits is told. The words of a rule follow the name of the field in that sentence.
 */
export const LAB_CARD_KINDS = [
  'words',
  'dataset',
  'table',
  'chart',
  'pictures',
  'model',
  'run',
  'compare',
  'box',
  'file',
  'sound',
  'video',
  'picture',
  'form',
] as const
export type LabCardKind = (typeof LAB_CARD_KINDS)[number]

export const KIND_LIST = LAB_CARD_KINDS.join(', ')

export const LAB_COLUMN_TYPES = ['text', 'number', 'category', 'time', 'link', 'yesno'] as const
export const LAB_FIELD_KINDS = ['slider', 'choice', 'toggle', 'number', 'text'] as const

/** The words of a misfit that the checker has none for. */
export const NOT_A_PAIR = 'should be a pair of texts'

const text = z.string()
const filled = z.string().min(1)
const number = z.number()
const positive = z.number().positive()
const amount = z.number().min(0)
const share = z.number().min(0).max(1)
const whole = z.number().int().min(0)
const wholePositive = z.number().int().positive()

export const labCell = z.union([text, number, z.boolean(), z.null()])
export const labRow = mapOf(labCell)
export const labColumnType = z.enum(LAB_COLUMN_TYPES)
export const labUnit = z.enum(['share', 'usd', 'count', 'number', 'bytes', 'seconds'])
export const labBin = z.strictObject({ label: text, count: whole })
export const labTag = z.strictObject({ name: filled, sure: share })

export const labColumn = z.strictObject({
  name: filled,
  label: text.optional(),
  type: labColumnType.optional(),
  unit: labUnit.optional(),
  /** How the values of the whole file are spread. */
  hist: z.array(labBin).max(60).optional(),
})

export const labMatrix = z
  .strictObject({
    rows: z.array(text).min(2),
    cols: z.array(text).min(2),
    cells: z.array(z.array(amount)),
    names: z.array(z.array(text)).optional(),
  })
  .refine(({ rows, cols, cells }) => fits(cells, rows.length, cols.length), {
    path: ['cells'],
    error: 'has a row of cells that does not match its rows and cols',
  })

export const labField = z
  .strictObject({
    name: filled,
    label: filled,
    kind: z.enum(LAB_FIELD_KINDS),
    min: number.optional(),
    max: number.optional(),
    step: positive.optional(),
    options: z.array(filled).min(1).max(12).optional(),
    value: z.union([text, number, z.boolean()]).optional(),
  })
  .refine(
    ({ kind, min, max }) =>
      kind !== 'slider' || (min !== undefined && max !== undefined && min < max),
    'is a slider and needs `min` below `max`',
  )
  .refine(
    ({ kind, options }) => kind !== 'choice' || options !== undefined,
    'is a choice and needs its `options`',
  )
  .refine(
    ({ kind, options, value }) =>
      kind !== 'choice' || !options || value === undefined || options.includes(String(value)),
    'starts on a value that is not one of its `options`',
  )

const origin = {
  says: text.optional(),
  /** The experiment’s file that made the card. */
  made_by: text.optional(),
  run: text.optional(),
}
const head = { title: filled, ...origin }

export const wordsCard = z.strictObject({
  kind: z.literal('words'),
  title: filled.optional(),
  ...origin,
  text: filled,
})

export const datasetCard = z.strictObject({
  kind: z.literal('dataset'),
  ...head,
  file: filled,
  /** Bytes. */
  size: amount.optional(),
  rows: whole,
  columns: z.array(labColumn).min(1),
  sample: z.array(labRow).max(5),
  /** Where the data comes from, for the card’s foot; `from` says it in a word or two. */
  origin: filled,
  from: text.optional(),
})

export const tableCard = z.strictObject({
  kind: z.literal('table'),
  ...head,
  columns: z.array(labColumn).min(1),
  rows: z.array(labRow).max(200),
  sort: z.strictObject({ by: text, desc: z.boolean().optional() }).optional(),
  total: labRow.optional(),
  /** The index of the row that is marked. */
  pick: whole.optional(),
})

export const chartCard = z
  .strictObject({
    kind: z.literal('chart'),
    ...head,
    mark: z.enum(['bar', 'line', 'point']),
    /** A CSV file beside the card that fills `rows`. */
    data: text.optional(),
    rows: z.array(labRow).max(5000).optional(),
    x: filled,
    y: filled,
    /** The column that splits the data by colour. */
    color: text.optional(),
    rule: z
      .strictObject({ x: number.optional(), y: number.optional(), label: text.optional() })
      .optional(),
    label: text.optional(),
    unit: labUnit.optional(),
    columns: z.array(labColumn).optional(),
    total: labRow.optional(),
  })
  .refine(({ data, rows }) => data !== undefined || rows !== undefined, {
    path: ['rows'],
    error: 'needs its data: `rows`, or `data` naming the CSV beside it',
  })

export const picturesCard = z.strictObject({
  kind: z.literal('pictures'),
  ...head,
  items: z.array(z.strictObject({ file: filled, tags: z.array(labTag) })).max(200),
  filters: z.array(z.strictObject({ name: filled, count: whole })).optional(),
  /** All pictures, of which `items` may hold only some. */
  count: whole.optional(),
})

export const modelCard = z.strictObject({
  kind: z.literal('model'),
  ...head,
  name: filled,
  score: z.strictObject({ words: filled, value: share, of: filled }),
  matrix: labMatrix.optional(),
  size: text.optional(),
  speed: text.optional(),
  trained: text.optional(),
  base: text.optional(),
  licence: text.optional(),
  notes: text.optional(),
  facts: z.array(z.tuple([text, text], NOT_A_PAIR)).optional(),
  /** The experiment’s file or folder that holds the weights. */
  path: text.optional(),
})

export const runCard = z.strictObject({
  kind: z.literal('run'),
  ...head,
  state: z.enum(['running', 'done', 'stopped', 'failed']).default('running'),
  metrics: z.array(mapOf(number)).max(20_000),
  curves: z.array(z.strictObject({ key: text, name: text, every: text.optional() })).optional(),
  shows: z.array(z.strictObject({ key: text, name: text, unit: labUnit.optional() })).optional(),
  progress: z.strictObject({
    step: whole,
    steps: wholePositive,
    epoch: whole.optional(),
    epochs: wholePositive.optional(),
  }),
  /** Seconds, like `elapsed`. */
  left: amount.optional(),
  elapsed: amount.optional(),
  machine: text.optional(),
  checkpoints: z.array(text).optional(),
  out: z.array(text).max(400).optional(),
  stopped: text.optional(),
  go_on: text.optional(),
})

export const compareCard = z
  .strictObject({
    kind: z.literal('compare'),
    ...head,
    models: z.array(filled).min(1),
    cases: z
      .array(z.union([filled, z.strictObject({ text: filled, lang: text.optional() })]))
      .min(1),
    /** A row for each case, a score for each model. */
    scores: z.array(z.array(number)),
    /** US dollars over all cases, for each model. */
    cost: z.array(amount),
    /** Seconds an answer, for each model. */
    seconds: z.array(amount),
    best: text.optional(),
    per_dollar: text.optional(),
    judge: text.optional(),
    /** The highest possible score. */
    of: positive.default(5),
  })
  .refine(({ models, cases, scores }) => fits(scores, cases.length, models.length), {
    path: ['scores'],
    error: 'needs one row per case with one score per model',
  })
  .refine(
    ({ models, cost, seconds }) =>
      cost.length === models.length && seconds.length === models.length,
    { path: ['cost'], error: 'needs one cost and one time per model' },
  )
  .refine(
    ({ models, best, per_dollar }) =>
      [best, per_dollar].every((name) => name === undefined || models.includes(name)),
    { path: ['best'], error: 'names a model that is not in `models`' },
  )

export const boxCard = z.strictObject({
  kind: z.literal('box'),
  ...head,
  headline: filled,
  site: text.optional(),
  pages: text.optional(),
  rate: text.optional(),
  pulls: text.optional(),
  keeps: text.optional(),
  runs: text.optional(),
  costs: text.optional(),
  sends: text.optional(),
  writes: text.optional(),
  /** The hosts that the press opens to the experiment’s runs. */
  sites: z.array(filled).optional(),
  estimate: z.strictObject({
    minutes: amount,
    bytes: amount,
    dollars: amount,
    pages: whole.optional(),
  }),
  spent: z.strictObject({
    experiment: amount,
    mac_today: z.strictObject({ minutes: amount, dollars: amount }),
  }),
  /** The buttons, the first one the main one. */
  offers: z.array(filled).min(1),
  pressed: z.strictObject({ offer: filled, at: filled, after: text.optional() }).optional(),
})

export const fileCard = z.strictObject({
  kind: z.literal('file'),
  ...head,
  path: filled,
  lines: whole.optional(),
  /** Bytes. */
  size: amount.optional(),
  type: text.optional(),
})

export const soundCard = z.strictObject({
  kind: z.literal('sound'),
  ...head,
  path: filled,
  seconds: amount.optional(),
  /** What is spoken. */
  words: text.optional(),
})

export const videoCard = z.strictObject({
  kind: z.literal('video'),
  ...head,
  path: filled,
  /** A still that shows until it plays. */
  poster: filled.optional(),
  seconds: amount.optional(),
})

export const pictureCard = z.strictObject({
  kind: z.literal('picture'),
  ...head,
  path: filled,
  alt: text.optional(),
})

export const formCard = z
  .strictObject({
    kind: z.literal('form'),
    ...head,
    fields: z.array(labField).min(1).max(12),
    submit: filled,
  })
  .refine(({ fields }) => new Set(fields.map(({ name }) => name)).size === fields.length, {
    path: ['fields'],
    error: 'has two fields with the same name',
  })

export const labCard = z.discriminatedUnion('kind', [
  wordsCard,
  datasetCard,
  tableCard,
  chartCard,
  picturesCard,
  modelCard,
  runCard,
  compareCard,
  boxCard,
  fileCard,
  soundCard,
  videoCard,
  pictureCard,
  formCard,
])
export type LabCard = z.output<typeof labCard>

/**
 * A record with free names, which comes back as it was given: zod’s own leaves out a field named
 * "__proto__", and a column may be called so.
 */
function mapOf<Value extends z.ZodType>(value: Value) {
  return z.transform((map: unknown, ctx): Record<string, z.output<Value>> => {
    if (!isRecord(map)) {
      ctx.issues.push({ code: 'invalid_type', expected: 'record', input: map })
      return z.NEVER
    }
    for (const [name, given] of Object.entries(map)) {
      const [misfit] = value.safeParse(given, { reportInput: true }).error?.issues ?? []
      if (!misfit) continue
      ctx.issues.push({ ...misfit, path: [name, ...misfit.path] } as z.core.$ZodRawIssue)
      return z.NEVER
    }
    return map as Record<string, z.output<Value>>
  })
}

const fits = (table: unknown[][], rows: number, columns: number) =>
  table.length === rows && table.every((row) => row.length === columns)
