import { CODE_PARTS, COLOUR_KEYS, isRecord, TessaryError, type Theme } from '#packages/contracts'
import { HELPER_PARTS, isSameValue, type ThemePart } from '../themes/parts.ts'
import type { Proposed } from './changes.ts'

/** A theme as the coding helpers edit it: every colour stands in it, null for one it doesn’t set. */
export function fileOf({ name, text, code, colours }: Theme) {
  const keys = COLOUR_KEYS.map((key) => [key, colours[key] ?? null])
  const parts = CODE_PARTS.map((part) => [part, colours.code[part] ?? null])
  return {
    name,
    text,
    code,
    colours: { ...Object.fromEntries(keys), code: Object.fromEntries(parts) },
  }
}

/** What was set in the file since it was written. A colour can’t be taken out there. */
export function changesIn(before: ReturnType<typeof fileOf>, after: unknown): Proposed[] {
  if (!isRecord(after)) {
    throw new TessaryError('Its theme.json isn’t a theme any more, so nothing changed.', {
      fix: 'Undo what was changed in theme.json by hand, or copy the theme again.',
      status: 422,
    })
  }
  return HELPER_PARTS.flatMap((part) => {
    const value = valueIn(after, part)
    if (value === undefined || value === null || value === '') return []
    return isSameValue(value, valueIn(before, part)) ? [] : [{ part, value }]
  })
}

function valueIn(file: Record<string, unknown>, part: ThemePart): unknown {
  const path = PLACES[part] ?? ['colours', ...part.split('-')]
  return path.reduce<unknown>((value, key) => (isRecord(value) ? value[key] : undefined), file)
}

const PLACES: Partial<Record<ThemePart, string[]>> = {
  'text-font': ['text', 'font'],
  'text-size': ['text', 'size'],
  'code-font': ['code', 'font'],
}
