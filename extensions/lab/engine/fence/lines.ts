import type { Readable } from 'node:stream'

/**
 * Tells each line of a stream without its end, and what follows the last one. One of more than `most`
 * letters comes in pieces as it is read, all but its last with `isCut`.
 */
export function hearLines(
  stream: Readable,
  most: number,
  onLine: (line: string, isCut: boolean) => void,
) {
  let rest = ''
  let wasCut = false
  function endLine() {
    if (rest || !wasCut) onLine(rest, false)
    rest = ''
    wasCut = false
  }
  stream.setEncoding('utf8')
  stream.on('data', (text: string) => {
    const [first = '', ...lines] = text.split('\n')
    rest += first
    for (const line of lines) {
      endLine()
      rest = line
    }
    if (rest.length <= most) return
    onLine(rest, true)
    rest = ''
    wasCut = true
  })
  stream.on('end', () => {
    if (rest) endLine()
  })
}
