/** How services name the field that they refuse, the surest way first. */
const WAYS = [
  // aspect_ratio: not supported
  /\b([a-z][a-z0-9]*(?:_[a-z0-9]+)+|[a-z]+[A-Z]\w*):\s*(?:not supported|invalid|must|expected|is required)/,
  // Invalid value for 'width' parameter
  /\b(?:parameters?|field|property|value for|param)(?:\(s\))?:?\s+[`'"“]?([a-z_][\w.[\]]*)/i,
  // "duration" must be 5 or 10
  /[`'"“]([a-z][A-Za-z_]*(?:\.[A-Za-z_]+)?)[`'"”]\s+(?:is|must|should|has|was|parameter)\b/,
  // Too long (prompt)
  /\(([a-z][A-Za-z_]*(?:\.[A-Za-z_]+)?)\)$/,
]

/** Words that stand where a field’s name would: "the field must be a number". */
const NO_FIELD =
  /^(?:the|an?|request|input|output|this|value|it|for|of|s|is|are|has|was|must|should)$|^content\[/i

/** The request field that a service’s sentence names. */
export function paramIn(text: string): string | undefined {
  for (const way of WAYS) {
    const match = way.exec(text)
    if (!match) continue
    const field = match[1]?.replace(/\.+$/, '')
    return field && !NO_FIELD.test(field) ? field : undefined
  }
  return undefined
}
