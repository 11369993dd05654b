import { useState } from 'react'
import { Composer } from '#packages/parts/src/chat/index.ts'
import { request } from '#packages/ui'
import type { GivenPicks, SessionRead, SessionView } from '../../engine/types.ts'
import { type SessionReading, useOpenBegun } from '../session/use-session.ts'
import { useHome } from '../views.ts'
import { helperModels } from './helper-models.ts'
import { ModeMenu } from './mode-menu.tsx'
import { usePicks } from './use-picks.ts'
import { WhereMenu } from './where-menu.tsx'

/** Where the helper of a session is told more. One that it kept itself goes on in Code. */
export function SayMore({ view, post }: { view: SessionRead; post: SessionReading['post'] }) {
  const { id, project, projectName, helper, helperName, state, stopping, outside, cloud } = view
  const { view: home } = useHome()
  const shownHelper = home?.helpers.find((one) => one.id === helper)
  const picks = usePicks(project, helper)
  const openBegun = useOpenBegun()
  /** What goes with the next words. */
  const [next, setNext] = useState<GivenPicks>({})
  const { model, effort, mode, dirs } = { ...view.picks, ...next }
  const isActive = state === 'working' || state === 'waiting'
  /** Words alone reach it there. */
  const isAway = cloud !== undefined && !cloud.pull

  async function send(text: string, by: { model: string; effort?: string }, files: string[]) {
    const isOther = by.model && (by.model !== view.picks.model || by.effort !== view.picks.effort)
    const changed = { ...next, ...(isOther && { model: by.model, effort: by.effort ?? null }) }
    const turnPicks = Object.keys(changed).length > 0 ? changed : undefined
    if (outside) {
      const body = { project, request: text, resume: id, picks: turnPicks, files }
      const begun = await request<SessionView>('POST', '/code/sessions', body)
      return openBegun(project, begun)
    }
    await post('say', { text, picks: turnPicks, files })
    setNext({})
  }
  async function pick(changed: GivenPicks) {
    if (await picks.pick(changed)) setNext({ ...next, ...changed })
  }
  async function add(changed: GivenPicks) {
    await picks.change(changed)
    setNext({ ...next, ...changed })
  }

  return (
    <Composer
      label={`Write to ${helperName}`}
      placeholder={outside ? 'Carry on from here' : `Tell ${helperName} what comes next`}
      keep={`code session ${id}`}
      files={!isAway}
      models={
        shownHelper && !isAway
          ? helperModels(shownHelper, { model, effort: effort ?? undefined })
          : false
      }
      onSend={send}
      onStop={isActive && !stopping ? () => post('stop') : undefined}
    >
      {!isAway && (
        <>
          <ModeMenu
            mode={mode as typeof view.picks.mode}
            takes={shownHelper?.takes}
            picks={picks}
            projectName={projectName}
            onPick={(mode) => setNext({ ...next, mode })}
          />
          <WhereMenu
            hasCloud={false}
            dirs={dirs}
            takesDirs={shownHelper?.takes?.dirs !== false}
            onPick={pick}
            onAdd={add}
          />
        </>
      )}
    </Composer>
  )
}
