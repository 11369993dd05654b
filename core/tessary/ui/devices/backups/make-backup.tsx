import { useState } from 'react'
import { count } from '#packages/contracts'
import { Btn, Card, Failed, PathField, usePress } from '#packages/ui'
import { pressesOf, useTessary } from '../../views.ts'
import type { DevicesView } from '../views.ts'
import { backupWords } from './backup-words.ts'

/** Where the backup is kept, and a press that makes one. */
export function MakeBackup({ backup }: { backup: DevicesView['backup'] }) {
  const press = pressesOf(useTessary())
  const { press: run, busy, problem } = usePress()
  const { place, file, last, newest, work, owed } = backup
  const [isChanging, setIsChanging] = useState(false)
  const [path, setPath] = useState('')

  async function keepThere() {
    await press(['backup', 'place'], { path: path.trim() })
    setIsChanging(false)
  }
  return (
    <Card title="Your backup">
      <p className="tessary-quiet tessary-dev-path-words">
        {last ? `${backupWords(last)}.` : 'None was made on this computer yet.'}
        {newest > (last?.n ?? 0) && ` Another computer has made backup ${newest}.`}
      </p>
      {place && !isChanging ? (
        <p className="tessary-plain tessary-dev-path-words">
          Kept in {place.shown}, as “{file}”.
        </p>
      ) : (
        <PathField
          label="Where to keep it"
          placeholder="/media/stick"
          value={path}
          onChange={setPath}
          line="Best somewhere that isn’t lost with this computer."
        />
      )}
      {place && !isChanging ? (
        <div className="tessary-row">
          <Btn kind="go" on={!busy && !work} onClick={() => run(() => press(['backup', 'make']))}>
            Back up now
          </Btn>
          <Btn on={!busy && !work} onClick={() => setIsChanging(true)}>
            Change…
          </Btn>
        </div>
      ) : (
        <div className="tessary-row">
          <Btn kind="go" on={!busy && path.trim() !== ''} onClick={() => run(keepThere)}>
            Keep it there
          </Btn>
          {place && <Btn onClick={() => setIsChanging(false)}>Cancel</Btn>}
        </div>
      )}
      <Failed problem={problem} />
      {owed > 0 && (
        <p className="tessary-quiet">
          {count(owed, 'computer')} of yours will get the key to it once connected.
        </p>
      )}
    </Card>
  )
}
