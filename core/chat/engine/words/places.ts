import { type Engine, type Identity, namesOf } from '#packages/engine'

/** An app as a place: "in Studio", "from your Inbox". */
export function placeName({ known }: Pick<Engine, 'known'>, app: string): string {
  return homeOf(known.extensions, app)?.place ?? namesOf({ known }).nameOf(app) ?? app
}

/** The way to what an app made. What has no place in the window has none, nor have chats here. */
export function linkTo(
  apps: readonly Identity[],
  app: string,
): { label: string; app: string } | undefined {
  const home = homeOf(apps, app)
  if (!home || home.id === 'chat') return undefined
  return { label: `Open ${home.name}`, app: home.id }
}

/** The app in which people find what this one makes. */
function homeOf(apps: readonly Identity[], id: string) {
  const app = apps.find((one) => one.id === id)
  return apps.find((one) => one.id === app?.shownIn) ?? app
}
