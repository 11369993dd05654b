import { Card, Press } from '#packages/ui'
import { pressesOf, useTessary } from '../../views.ts'
import type { DevicesView } from '../views.ts'
import { backupWords } from './backup-words.ts'

/** What the computer that signed this one in said of its own backup. */
export function HandedBackup(props: {
  handed: NonNullable<DevicesView['backup']['handed']>
  isFree: boolean
}) {
  const { handed, isFree } = props
  const { by, n, at, place, file, key, found: isHere } = handed
  const press = pressesOf(useTessary())
  if (n === 0) return null
  return (
    <Card title={`From ${by}`}>
      <p className="tessary-plain tessary-dev-path-words">
        {backupWords({ n, at })}
        {place && `, in ${place.shown}`}
        {file && `, as “${file}”`}.
      </p>
      {!key && <p className="tessary-quiet">Its key didn’t come with it.</p>}
      {isHere && place && file && (
        <div className="tessary-row">
          <Press
            label="Open it here"
            on={isFree}
            onPress={() => press(['backup', 'open'], { path: `${place.path}/${file}` })}
          />
        </div>
      )}
    </Card>
  )
}
