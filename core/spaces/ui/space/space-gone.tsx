import { Btn, Empty } from '#packages/ui'

export function SpaceGone({ go }: { go(route: string): void }) {
  return (
    <Empty title="That space is gone.">
      <Btn onClick={() => go('')}>See your spaces</Btn>
    </Empty>
  )
}
