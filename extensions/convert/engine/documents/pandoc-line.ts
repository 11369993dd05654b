import { pandocFetch } from './get-pandoc.ts'
import { pandocPath } from './pandoc-path.ts'
import { pandocSource } from './pandoc-source.ts'

/** What the person reads of pandoc while it is fetched, or after that failed. */
export function pandocLine(): string | undefined {
  const { last } = pandocFetch()
  if (last?.state === 'getting') return gettingLine(last.got, last.total)
  if (last?.state !== 'failed') return undefined
  return 'The document converter couldn’t be fetched. Your next press gets it again.'
}

/** What a way says when its first use fetches pandoc. */
export function firstPull(): string | undefined {
  const source = pandocSource()
  if (!source || pandocPath()) return undefined
  return `The first time it gets the document converter, ${megabytes(source.bytes)} MB`
}

export function gettingLine(got: number, total: number): string {
  const so = got > 0 ? `${megabytes(got)} of ` : ''
  return `Getting the document converter, once · ${so}${megabytes(total)} MB`
}

const megabytes = (bytes: number) => Math.round(bytes / 1_000_000)
