import { type Ref, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { isRecord } from '#packages/contracts'
import { Seg } from '#packages/ui'
import { isTarget, TARGET } from '../../design/targets.ts'
import type { DesignPlay } from '../items.ts'
import { addressOf } from './door-path.ts'
import { TileList } from './tile-list.tsx'

const MOST_HEIGHT_PX = 480

/**
 * The screens of a design, one at a time. They are a model’s work, so they run in a frame that can’t
 * reach the window; a link between them is told by a message.
 */
export function LiveScreens({ play }: { play: DesignPlay }) {
  const { targets, screens, variations = [] } = play
  const [target, setTarget] = useState(play.on ?? targets[0] ?? '')
  const there = screens.filter(({ live }) => live[target])
  const [picked, setPicked] = useState('')
  const screen = there.find(({ id }) => id === picked) ?? there[0]
  const address = addressOf(screen?.live[target])
  const frame = useRef<HTMLIFrameElement>(null)

  useEffect(() => {
    function hear({ source, data }: MessageEvent) {
      if (source !== frame.current?.contentWindow || !isRecord(data)) return
      if (data.design === 1 && data.kind === 'go') setPicked(String(data.screen))
    }
    addEventListener('message', hear)
    return () => removeEventListener('message', hear)
  }, [])

  if (variations.length > 0) {
    return (
      <TileList
        tiles={variations.map(({ file, name, picture }) => {
          return { key: file, name, kind: 'picture', src: picture }
        })}
      />
    )
  }
  return (
    <>
      <div className="c-play-picks">
        {there.length > 1 && (
          <Seg
            label="Screen"
            value={screen?.id ?? ''}
            options={there.map(({ id, name }) => ({ value: id, label: name }))}
            onChange={setPicked}
          />
        )}
        {targets.length > 1 && (
          <Seg
            label="On"
            value={target}
            options={targets.map((value) => ({ value, label: nameOfTarget(value) }))}
            onChange={setTarget}
          />
        )}
      </div>
      {address && <ScaledFrame ref={frame} target={target} src={address} title={screen?.name} />}
    </>
  )
}

/** The page at its device’s own size, made to fit the card. */
function ScaledFrame(props: {
  ref: Ref<HTMLIFrameElement>
  target: string
  src: string
  title?: string
}) {
  const { ref, target, src, title } = props
  const place = useRef<HTMLDivElement>(null)
  const [room, setRoom] = useState(0)
  useLayoutEffect(() => setRoom(place.current?.clientWidth ?? 0), [])
  const { w, h } = isTarget(target) ? TARGET[target] : TARGET.desktop
  const scale = Math.min(1, room / w, MOST_HEIGHT_PX / h)
  return (
    <div ref={place}>
      <div className="c-play-frame" style={{ width: w * scale, height: h * scale }}>
        <iframe
          ref={ref}
          title={title}
          src={src}
          sandbox="allow-scripts"
          referrerPolicy="no-referrer"
          style={{ width: w, height: h, scale }}
        />
      </div>
    </div>
  )
}

function nameOfTarget(target: string) {
  return isTarget(target) ? TARGET[target].name : target
}
