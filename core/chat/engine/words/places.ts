/** The label of a reply’s link to the app that made its things. */
export const PLACE_OF: Readonly<Record<string, string>> = {
  studio: 'Open Studio',
  downloads: 'Open Studio',
  design: 'Open Design',
  threed: 'Open 3D',
  code: 'Open Code',
  lab: 'Open Lab',
  convert: 'Open Convert',
  inbox: 'Open Inbox',
  spaces: 'Open Spaces',
  models: 'Open Models',
  apps: 'Open Extensions',
}

/** An app as a place: "in Studio", "from your Inbox". */
export const PLACE_NAMES: Readonly<Record<string, string>> = {
  studio: 'Studio',
  downloads: 'Studio',
  design: 'Design',
  threed: '3D',
  code: 'Code',
  lab: 'the Lab',
  convert: 'Convert',
  inbox: 'your Inbox',
  spaces: 'Spaces',
  chat: 'your chats',
  models: 'Models',
  apps: 'Extensions',
}
