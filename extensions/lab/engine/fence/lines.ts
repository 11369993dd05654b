import type { Readable } from 'node:stream'

/**
 * Lets everything else have its turn after each piece of a stream. A program that prints nothing but
 * line ends would else bring millions of lines at a time.
 */
export function hearInTurns(stream: Readable, goOn: () => void = () => stream.resume()) {
  stream.on('data', () => {
    stream.pause()
    setImmediate(goOn)
  })
}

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
