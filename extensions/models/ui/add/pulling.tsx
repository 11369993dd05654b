import { Press, Progress, request } from '#packages/ui'
import type { OffersView } from '../../engine/types.ts'

/** Models on their way onto this computer. */
export function Pulling({ pulls }: { pulls: OffersView['pulling'] }) {
  return pulls.map(({ name, percent, done, total, run }) => (
    <section key={name} className="models-pulling">
      <div>
        <b>{name}</b>
        <span className="models-quiet">
          {`${percent}%${done && total ? ` · ${done} of ${total}` : ''}`}
        </span>
        <Press
          label="Stop"
          kind="sm"
          onPress={() => request('POST', `/runs/${encodeURIComponent(run)}/stop`)}
        />
      </div>
      <Progress part={percent / 100} label={`Fetching ${name}`} />
    </section>
  ))
}
