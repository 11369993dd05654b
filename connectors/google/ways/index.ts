import { defineWays, oauth, type WayStep } from '#packages/engine'
import { platformWords } from '#packages/os'
import { look } from '../client/key-check.ts'

const { computer } = platformWords()

const ADMIN = 'On a work account, your admin may need to allow this.'

const CONSOLE = 'https://console.cloud.google.com'
const APIS = ['gmail', 'calendar-json', 'drive', 'sheets'].map((api) => `${api}.googleapis.com`)

const CLIENT_STEPS: WayStep[] = [
  {
    text: 'Open the Google Cloud console and make a project. Name it **The Tessary**.',
    open: `${CONSOLE}/projectcreate`,
  },
  {
    text: 'Turn on the **Gmail**, **Calendar**, **Drive** and **Sheets** APIs for it: open this page, pick the project, and click **Next**, then **Enable**.',
    open: `${CONSOLE}/flows/enableapi?apiid=${APIS.join(',')}`,
  },
  {
    text: 'Open **Google Auth Platform** and click **Get started**. Name the app **The Tessary**, give your email, pick **External** (or **Internal** on a work account), and finish.',
    open: `${CONSOLE}/auth/overview`,
  },
  {
    text: 'Open **Audience**. Under **Test users**, add your own Google address.',
    open: `${CONSOLE}/auth/audience`,
  },
  {
    text: `Open **Clients** and click **Create client**. Pick **Desktop app**, name it **The Tessary**, and click **Create**, then **Download JSON**. There is no address to fill in: a Desktop client comes back to this ${computer} by itself.`,
    open: `${CONSOLE}/auth/clients/create`,
  },
  {
    text: 'Drop the file here, or open it and paste what is in it.',
    field: 'json',
    name: 'client',
    label: 'The client file',
    hint: 'client_secret_….json',
  },
  {
    text: 'Press **Sign in with Google**. Google says it hasn’t verified the app: it is your own, so click **Continue**, then **Allow**.',
  },
]

export const ways = defineWays([
  {
    id: 'gog',
    label: `Use gog on this ${computer}`,
    action: 'gog',
    line: 'gog, a Google program on this computer, holds the sign-in to your Google account. The Tessary asks it for what it needs and keeps no key of its own.',
    minutes: 1,
    start: 'Use gog',
    check: 'We ask gog which Google accounts it is signed in to.',
    notes: [ADMIN],
    stores: 'nothing',
  },
  oauth({
    id: 'client',
    label: 'Your own Google client',
    line: `Make a sign-in client in your own Google Cloud project, then sign in with it. Your mail goes from Google to this ${computer} and nowhere else.`,
    minutes: 8,
    steps: CLIENT_STEPS,
    start: 'Sign in with Google',
    check: 'We ask Google whose account it is and count your calendars.',
    notes: [ADMIN],
    look,
  }),
])
