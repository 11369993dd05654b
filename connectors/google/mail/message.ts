/** A message as the Gmail API and gog give it, as far as it is read here. */
export interface GmailMessage {
  id?: string
  threadId?: string
  labelIds?: string[]
  snippet?: string
  /** When Gmail received it, in milliseconds, as text. */
  internalDate?: string
  payload?: MailPart
}

export interface MailPart {
  mimeType?: string
  filename?: string
  headers?: { name: string; value: string }[]
  body?: { data?: string; attachmentId?: string; size?: number }
  parts?: MailPart[]
}

export interface GmailThread {
  id?: string
  messages?: GmailMessage[]
}

/** A header’s value, whatever the case of its name. */
export function header({ payload }: GmailMessage, name: string): string | undefined {
  return headerOf(payload, name)
}

export function headerOf(part: MailPart | undefined, name: string): string | undefined {
  const key = name.toLowerCase()
  return part?.headers?.find((each) => each.name.toLowerCase() === key)?.value
}

/** 0 when it isn’t known. */
export function receivedAt({ internalDate }: GmailMessage): number {
  return Number(internalDate) || 0
}

/** A draft counts as the person’s own, though nobody has got it yet. */
export function isMine(labels: string[] | undefined): boolean {
  return Boolean(labels?.includes('SENT') || isDraft(labels))
}

export function isDraft(labels: string[] | undefined): boolean {
  return Boolean(labels?.includes('DRAFT'))
}

/** A part, then all parts within it, in the order they stand. */
export function* partsOf(part: MailPart | undefined): Generator<MailPart> {
  if (!part) return
  yield part
  for (const each of part.parts ?? []) yield* partsOf(each)
}
