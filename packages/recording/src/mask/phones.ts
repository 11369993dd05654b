/** A whole number, as ids are. */
export const DIGITS = /^-?\d+$/

/** Bare digits are a number, not a phone. */
export function isPhone(text: string): boolean {
  const phone = text.trim()
  return /^\+?\d[\d\s().-]{6,}\d$/.test(phone) && /[^\d]/.test(phone) && digitsOf(phone).length >= 7
}

/**
 * Numbers from 555-0100 to 555-0199 belong to nobody:
 * https://en.wikipedia.org/wiki/555_(telephone_number)
 */
export function isDemoPhone(text: string): boolean {
  return /55501\d\d$/.test(digitsOf(text))
}

export function isAddress(text: string): boolean {
  return /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text)
}

export function digitsOf(text: string): string {
  return text.replace(/\D/g, '')
}
