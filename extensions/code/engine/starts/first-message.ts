/** What a helper is told first, with the values that it is given along. */
export function firstMessage(says: string, sees: readonly unknown[] = []): string {
  const values = sees.map((value, at) => {
    const which = sees.length > 1 ? ` (${at + 1} of ${sees.length})` : ''
    return `Given with this${which}:\n${inWords(value)}`
  })
  return [says.trim(), ...values].join('\n\n')
}

function inWords(value: unknown): string {
  if (typeof value === 'string') return value
  if (value === undefined || value === null) return 'nothing'
  return `\`\`\`json\n${JSON.stringify(value, null, 2)}\n\`\`\``
}
