import { Fork, usd } from '#packages/ui'
import type { StoryItem } from '../items.ts'
import { Steps } from './steps.tsx'
import { lineOfStory, stateOfStory } from './story-words.ts'
import { useSecs } from './use-secs.ts'

/** What a turn did: one sentence, which opens to its steps. */
export function Story({ story, line }: { story: StoryItem; line?: string }) {
  const { steps, state, started, secs, cost } = story
  const time = useSecs(state === 'working' ? started : undefined, secs)
  const facts = [time, cost === undefined ? undefined : usd(cost)].filter(
    (fact) => fact !== undefined,
  )
  return (
    <Fork title={line ?? lineOfStory(story)} state={stateOfStory(story)} facts={facts}>
      {steps.length > 0 && <Steps steps={steps} />}
    </Fork>
  )
}
