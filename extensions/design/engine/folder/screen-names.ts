import { splitFile } from '#packages/parts/src/design/devices.ts'

/** Where a name written as one word has its next word: "CheckoutPage". */
const NEXT_WORD = /(?<=[\p{Ll}\p{N}])(?=\p{Lu})/gu

/** "src/screens/CheckoutPage.phone-app.tsx" is the screen "checkout-page". */
export function screenId(file: string): string {
  return splitFile(file)
    .base.replace(NEXT_WORD, '-')
    .replace(/[\s_]+/g, '-')
    .toLowerCase()
}

/** The name of a screen that gives itself none: "Checkout page". */
export function nameOfFile(file: string): string {
  const words = splitFile(file).base.replace(NEXT_WORD, ' ').replace(/[-_]+/g, ' ')
  return upperFirst(words.trim().toLowerCase()) || 'Screen'
}

/** The file name, without its ending, for a screen of that name: "OrderSummary". */
export function fileNameOf(name: string): string {
  const words = name.replace(/[^\p{L}\p{N}\s]/gu, ' ').split(/\s+/)
  return words.map(upperFirst).join('') || 'Screen'
}

function upperFirst(word: string) {
  const [first = ''] = word
  return first.toUpperCase() + word.slice(first.length)
}
