import { isRecord } from '#packages/contracts'

/** The data of a new question. What was picked on the shelf is only named. */
export function newChips(chips: unknown[]): unknown[] {
  return chips.map((chip) => {
    if (!isRecord(chip) || chip.from || !chip.use) return chip
    const { use, name, origin } = chip
    return { name: name || use, origin: origin || `on the shelf, ${use}` }
  })
}

/** What was picked for the next message: what can come in is brought first, the rest named in the text. */
export function nameChips(text: string, chips: unknown[]): { goal: string; brings?: unknown[] } {
  const brings = chips.filter((chip) => isRecord(chip) && chip.from)
  const names = newChips(chips.filter((chip) => !brings.includes(chip))).flatMap((chip) => {
    if (!isRecord(chip)) return typeof chip === 'string' ? chip : []
    const { name, origin } = chip
    if (!name) return []
    return origin ? `${name} (${origin})` : String(name)
  })
  const goal = text && names.length > 0 ? `${text}\n\nData: ${names.join(', ')}` : text
  return brings.length > 0 ? { goal, brings } : { goal }
}
