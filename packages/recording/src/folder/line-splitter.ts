import { StringDecoder } from 'node:string_decoder'

/** Cuts what comes in pieces into lines. `flush` tells what is left as a line. */
export function lineSplitter(onLine: (line: string) => void) {
  const decoder = new StringDecoder('utf8')
  let rest = ''
  return {
    take(piece: Buffer) {
      const [first = '', ...more] = decoder.write(piece).split('\n')
      rest += first
      for (const next of more) {
        onLine(rest)
        rest = next
      }
    },
    flush() {
      const last = rest
      rest = ''
      if (last) onLine(last)
    },
  }
}
