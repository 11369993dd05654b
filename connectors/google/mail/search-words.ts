const STATES = ['unread', 'starred', 'important']
const PLACES = ['inbox', 'sent', 'drafts', 'spam', 'trash', 'snoozed']

/** Gmail’s search words for a label: https://support.google.com/mail/answer/7190 */
export function labelQ(label: string): string {
  const name = label.trim().replace(/^label:\s*/i, '')
  const system = name.toLowerCase()
  if (STATES.includes(system)) return `is:${system}`
  if (PLACES.includes(system)) return `in:${system}`
  return `label:${name.replace(/\s+/g, '-')}`
}

/** How a text begins, in one line. */
export function snippetOf(text: string | undefined): string {
  return (text ?? '').trim().replace(/\s+/g, ' ').slice(0, 200)
}
