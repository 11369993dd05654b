import { useState } from 'react'
import { TessaryError } from '#packages/contracts'
import { Btn, Failed, usePress } from '#packages/ui'
import type { DesignPlay } from '../items.ts'
import { LiveScreens } from './live-screens.tsx'
import type { ThreadPresses } from './presses.ts'

/** Plays a design in its card: its pages run, and lead to each other. */
export function PlayDesign(props: { design: string; play: NonNullable<ThreadPresses['play']> }) {
  const { design, play } = props
  const [playing, setPlaying] = useState<DesignPlay>()
  const { press, busy, problem } = usePress()

  async function start() {
    const read = await play(design)
    if (!read) throw new TessaryError('It can’t be played now.', { fix: 'Open it in Design.' })
    setPlaying(read)
  }
  return (
    <>
      {playing && (
        <div className="c-play">
          <LiveScreens play={playing} />
        </div>
      )}
      <Btn kind="sm" on={!busy} onClick={() => (playing ? setPlaying(undefined) : press(start))}>
        {playing ? 'Stop playing' : 'Play'}
      </Btn>
      <Failed problem={problem} />
    </>
  )
}
