import { type HomeHere, MARKS, Mark } from '#packages/ui'

export function HomePicture({ home, size = 24 }: { home: HomeHere; size?: number }) {
  const { pic } = home
  if (!pic) return <Mark mark={MARKS.HOME} size={size} />
  return <img className="settings-home-picture" src={pic} alt="" width={size} height={size} />
}
