import { answerRequests } from '#packages/sandbox/child.ts'
import { cleanSvg } from '../scaffold/clean-svg.ts'
import { cleanDrawn, type Drawn } from './clean-drawn.ts'

/** One of the two. */
export interface ToCleaner {
  drawn?: Drawn
  /** An SVG file. */
  art?: string
}

answerRequests((request) => {
  const { drawn, art } = JSON.parse(request) as ToCleaner
  if (drawn) return cleanDrawn(drawn)
  return cleanSvg(art ?? '', 'art') ?? ''
})
