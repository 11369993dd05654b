import type { z } from 'zod'

/**
 * The rows that can be used, by id. People edit these files: a row that fits no longer is passed
 * over with a line, and stays in its table, so that the file keeps it until it is mended.
 */
export function soundRows<Row extends { id: string }>(
  rows: readonly Row[],
  schema: z.ZodType,
  { file, log }: { file: string; log?(line: string): void },
) {
  const sound = new Map<string, Row>()
  for (const row of rows) {
    const { error } = schema.safeParse(row)
    if (!error) {
      sound.set(row.id, row)
      continue
    }
    const [{ path = [], message = '' } = {}] = error.issues
    log?.(`models: passed over “${row.id}” in ${file}: ${path.join('.')}: ${message}`)
  }
  return sound
}
