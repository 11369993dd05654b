/** The folders of the built-in apps, in the order in which they load, mount and start. */
export const APPS = [
  'core/tessary',
  'core/chat',
  'core/spaces',
  'core/inbox',
  'extensions/studio',
  'extensions/design',
  'extensions/threed',
  'extensions/code',
  'extensions/lab',
  'extensions/compute',
  'extensions/downloads',
  'extensions/convert',
  'extensions/models',
  'extensions/logs',
  'extensions/apps',
  'extensions/settings',
]

/** The folders of the connectors, after the connect code’s own app. */
export const CONNECTORS = [
  'connectors/figma',
  'connectors/google',
  'connectors/files',
  'connectors/web',
  'connectors/whatsapp',
  'connectors/slack',
  'connectors/github',
  'connectors/telegram',
  'connectors/huggingface',
  'connectors/sentry',
]
