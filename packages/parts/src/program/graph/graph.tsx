import { useState } from 'react'
import { Logo } from '#packages/ui'
import type { ProgramPicture } from '../types.ts'
import { layOut } from './lay-out.ts'

/** A program as boxes and lines. What a box does stands under the picture, once pointed at. */
export function ProgramGraph({ picture }: { picture: ProgramPicture }) {
  const { width, height, boxes, lines } = layOut(picture)
  const [pointed, setPointed] = useState<string>()
  const says = picture.steps.find(({ id }) => id === pointed)?.says
  return (
    <figure className="p-graph">
      <div className="p-graph-scroll">
        <ol style={{ width, height }} aria-label="What it does, step by step">
          {boxes.map(({ step, ...place }) => (
            <li key={step.id} style={place}>
              <button
                type="button"
                className={step.diamond ? 'diamond' : step.kind}
                aria-label={`${step.word}. ${step.says}`}
                onPointerEnter={() => setPointed(step.id)}
                onFocus={() => setPointed(step.id)}
              >
                {step.mark && <Logo id={step.mark} size={14} />}
                <span>{step.word}</span>
              </button>
            </li>
          ))}
        </ol>
        <svg width={width} height={height} aria-hidden>
          {lines.map((line) => (
            <path key={line} d={line} />
          ))}
        </svg>
      </div>
      <figcaption aria-hidden>{says ?? '\u00a0'}</figcaption>
    </figure>
  )
}
