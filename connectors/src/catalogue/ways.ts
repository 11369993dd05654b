import type { Way } from '#packages/engine'
import { platformWords } from '#packages/os'

const { computer } = platformWords()

/** A way to paste a key. */
function paste(way: Partial<Way>): Way {
  return { id: 'token', label: 'Paste a key', action: 'paste', ...way }
}

const ADMIN = 'On a work account, your admin may need to allow this.'

/** How the services without a connector folder are connected; the first way is the usual one. */
export const WAYS: Record<string, Way[]> = {
  microsoft: [
    {
      id: 'device',
      label: 'Your own app registration',
      action: 'device',
      line: 'Register an app of your own with Microsoft, then sign in with a code. Nothing of ours sits in between.',
      minutes: 6,
      steps: [
        {
          text: 'Open **App registrations** in Microsoft Entra and click **New registration**. It needs an Azure or work account; with a personal one you can make a free Azure account.',
          open: 'https://entra.microsoft.com/#view/Microsoft_AAD_RegisteredApps/ApplicationsListBlade',
        },
        {
          text: 'Name it **The Tessary**. Under **Supported account types**, pick the one with personal Microsoft accounts, then click **Register**.',
        },
        {
          text: 'In **Authentication** › **Advanced settings**, set **Allow public client flows** to **Yes** and click **Save**.',
        },
        {
          text: 'In **API permissions** › **Add a permission** › **Microsoft Graph** › **Delegated**, add **Mail.ReadWrite**, **Mail.Send**, **Calendars.ReadWrite**, **Files.ReadWrite** and **offline_access**.',
        },
        {
          text: 'On **Overview**, copy the **Application (client) ID** and paste it here.',
          field: 'code',
          name: 'client',
          label: 'Application (client) ID',
          hint: 'eight, four, four, four and twelve letters',
        },
        {
          text: 'Press **Get a code**. Type the code on the Microsoft page that opens, and sign in.',
        },
      ],
      start: 'Get a code',
      check: 'We ask Microsoft whose account it is.',
      notes: [ADMIN],
    },
  ],

  discord: [
    paste({
      id: 'bot',
      label: 'A bot in your server',
      line: 'Make a bot of your own on Discord and add it to your server. It reads the channels it can see.',
      minutes: 5,
      steps: [
        {
          text: 'Open Discord’s **Applications** page, click **New Application** and name it **The Tessary**.',
          open: 'https://discord.com/developers/applications',
        },
        {
          text: 'On **General Information**, copy the **Application ID** and paste it here.',
          field: 'code',
          name: 'app',
          label: 'Application ID',
          hint: 'a long number',
        },
        {
          text: 'On **Bot**, click **Reset Token**, copy the token and paste it here.',
          field: 'token',
          name: 'token',
          label: 'The bot’s token',
        },
        {
          text: 'On the same page, turn on **Message Content Intent** and click **Save Changes**.',
        },
        {
          text: 'Add the bot to your server: open this link, pick the server and click **Authorize**.',
          // View channels, send messages, read message history.
          open: 'https://discord.com/oauth2/authorize?client_id={app}&scope=bot&permissions=68608',
        },
        {
          text: 'To keep it out of a channel, take away its access in that channel’s settings.',
        },
      ],
      check: 'We ask Discord which bot it is and count the servers it is in.',
    }),
  ],

  notion: [
    paste({
      label: 'An integration of your own',
      line: 'Make an internal integration in your Notion workspace, then share with it the pages it may read.',
      minutes: 3,
      steps: [
        {
          text: 'Open **Integrations** in Notion and click **New integration**. Name it **The Tessary**, pick your workspace and click **Save**.',
          open: 'https://www.notion.so/profile/integrations',
        },
        {
          text: 'Copy the **Internal Integration Secret** and paste it here.',
          field: 'token',
          name: 'token',
          label: 'The secret',
          hint: 'ntn_… or secret_…',
        },
        {
          text: 'Share pages with it: on a page, open **•••** › **Connections** and pick **The Tessary**. The pages under it come along.',
        },
      ],
      check: 'We ask Notion which integration it is and count the pages shared with it.',
      notes: [ADMIN],
      env: ['NOTION_TOKEN'],
    }),
  ],

  linear: [
    paste({
      line: 'Make a personal API key in Linear.',
      minutes: 1,
      steps: [
        {
          text: 'Open **Security & access** in Linear’s settings. Under **Personal API keys**, click **New key**.',
          open: 'https://linear.app/settings/account/security',
        },
        {
          text: 'Name it **The Tessary**, give it **Read** and **Write**, click **Create** and paste the key here.',
          field: 'token',
          name: 'token',
          label: 'Your key',
          starts: 'lin_api_',
        },
      ],
      check: 'We ask Linear who the key belongs to and count your teams.',
      env: ['LINEAR_API_KEY'],
    }),
  ],

  gitlab: [
    paste({
      label: 'Paste a token',
      line: 'Make a personal access token in GitLab.',
      minutes: 2,
      steps: [
        {
          text: 'Open **Personal access tokens** in GitLab, click **Add new token** and name it **The Tessary**.',
          open: 'https://gitlab.com/-/user_settings/personal_access_tokens',
        },
        {
          text: 'Tick **api**, click **Create token** and paste the token here.',
          field: 'token',
          name: 'token',
          label: 'Your token',
          starts: 'glpat-',
        },
      ],
      check: 'We ask GitLab who the token belongs to.',
      env: ['GITLAB_TOKEN'],
    }),
  ],

  stripe: [
    paste({
      label: 'Paste a read-only key',
      line: 'Make a restricted key in Stripe that can only read.',
      minutes: 2,
      steps: [
        {
          text: 'Open **API keys** in the Stripe Dashboard and click **Create restricted key**.',
          open: 'https://dashboard.stripe.com/apikeys',
        },
        { text: 'Name it **The Tessary** and set everything to **Read**, nothing to **Write**.' },
        {
          text: 'Click **Create key** and paste the key here.',
          field: 'token',
          name: 'token',
          label: 'Your key',
          starts: 'rk_',
        },
      ],
      check: 'We ask Stripe which account it is.',
      env: ['STRIPE_API_KEY'],
    }),
  ],

  elevenlabs: [
    paste({
      line: 'Copy an API key from ElevenLabs. What Studio makes uses your own ElevenLabs plan.',
      minutes: 1,
      steps: [
        {
          text: 'Open **API keys** in ElevenLabs, click **Create API key** and name it **The Tessary**.',
          open: 'https://elevenlabs.io/app/settings/api-keys',
        },
        {
          text: 'Copy the key and paste it here.',
          field: 'token',
          name: 'token',
          label: 'Your key',
          starts: 'sk_',
        },
      ],
      check: 'We ask ElevenLabs whose key it is.',
      env: ['ELEVENLABS_API_KEY'],
    }),
  ],

  vercel: [
    paste({
      label: 'Paste a token',
      line: 'Make an access token in Vercel.',
      minutes: 1,
      steps: [
        {
          text: 'Open **Tokens** in your Vercel account settings, click **Create**, name it **The Tessary** and pick its scope.',
          open: 'https://vercel.com/account/settings/tokens',
        },
        {
          text: 'Copy the token and paste it here.',
          field: 'token',
          name: 'token',
          label: 'Your token',
        },
      ],
      check: 'We ask Vercel who the token belongs to and count your projects.',
      env: ['VERCEL_TOKEN'],
    }),
  ],

  airtable: [
    paste({
      label: 'Paste a token',
      line: 'Make a personal access token in Airtable for the bases you pick, read only.',
      minutes: 2,
      steps: [
        {
          text: 'Open **Personal access tokens** in Airtable, click **Create token** and name it **The Tessary**.',
          open: 'https://airtable.com/create/tokens',
        },
        {
          text: 'Add the scopes **data.records:read**, **schema.bases:read** and **user.email:read**, and the bases it may read.',
        },
        {
          text: 'Click **Create token** and paste the token here.',
          field: 'token',
          name: 'token',
          label: 'Your token',
          starts: 'pat',
        },
      ],
      check: 'We ask Airtable who the token belongs to and count the bases it can see.',
      env: ['AIRTABLE_TOKEN'],
    }),
  ],

  atlassian: [
    paste({
      label: 'Paste an API token',
      line: 'Make an API token for your Atlassian account, and say which site.',
      minutes: 2,
      steps: [
        {
          text: 'Open **API tokens** in your Atlassian account, click **Create API token** and name it **The Tessary**.',
          open: 'https://id.atlassian.com/manage-profile/security/api-tokens',
        },
        {
          text: 'Copy the token and paste it here.',
          field: 'token',
          name: 'token',
          label: 'Your API token',
        },
        {
          text: 'Give the e-mail address of your Atlassian account.',
          field: 'text',
          name: 'email',
          label: 'Your email',
          hint: 'the one you sign in with',
        },
        {
          text: 'Give your site’s address, as your browser shows it.',
          field: 'link',
          name: 'site',
          label: 'Your site',
          hint: 'yourteam.atlassian.net',
        },
      ],
      check: 'We ask your site who you are and count the Jira projects you can see.',
      notes: [ADMIN],
    }),
  ],

  hubspot: [
    paste({
      label: 'A private app',
      line: 'Make a private app in your HubSpot account and paste its access token.',
      minutes: 3,
      steps: [
        {
          text: 'In HubSpot, open **Development** › **Legacy apps**, click **Create legacy app**, then **Private**, and name it **The Tessary**.',
          open: 'https://app.hubspot.com/',
        },
        {
          text: 'Under **Scopes**, add **crm.objects.contacts.read** and **.write**, and **crm.objects.deals.read** and **.write**. Click **Create app**.',
        },
        {
          text: 'Copy the **Access token** and paste it here.',
          field: 'token',
          name: 'token',
          label: 'Access token',
          starts: 'pat-',
        },
      ],
      check: 'We ask HubSpot which account it is.',
      notes: [ADMIN],
    }),
  ],

  asana: [
    paste({
      label: 'Paste a token',
      line: 'Make a personal access token in Asana.',
      minutes: 1,
      steps: [
        {
          text: 'Open the Asana developer console, click **Create new token** and name it **The Tessary**.',
          open: 'https://app.asana.com/0/my-apps',
        },
        {
          text: 'Copy the token and paste it here.',
          field: 'token',
          name: 'token',
          label: 'Your token',
        },
      ],
      check: 'We ask Asana who the token belongs to and count your workspaces.',
    }),
  ],

  shopify: [
    paste({
      id: 'app',
      label: 'An app of your own',
      line: 'Make an app for your store in Shopify’s Dev Dashboard, with read access, and paste its client id and secret.',
      minutes: 5,
      steps: [
        {
          text: 'Open the **Dev Dashboard**, click **Create app** and name it **The Tessary**.',
          open: 'https://dev.shopify.com/dashboard',
        },
        {
          text: 'Make a version with the scopes **read_orders**, **read_products** and **read_customers**, release it, and install the app on your store.',
        },
        {
          text: 'Give your store’s address.',
          field: 'link',
          name: 'store',
          label: 'Your store',
          hint: 'yourstore.myshopify.com',
        },
        {
          text: 'Under **Settings**, copy the **Client ID** and paste it here.',
          field: 'code',
          name: 'client',
          label: 'Client ID',
        },
        {
          text: `Copy the **Secret** and paste it here. It stays on this ${computer}.`,
          field: 'token',
          name: 'secret',
          label: 'Secret',
          starts: 'shpss_',
        },
      ],
      check: 'We ask your store for a key with them, then for its name.',
      notes: [ADMIN],
    }),
    paste({
      label: 'A custom app you have',
      line: 'A custom app made in your Shopify admin before 2026 still works: paste its Admin API token.',
      minutes: 1,
      steps: [
        {
          text: 'In your Shopify admin, open **Settings** › **Apps** › **Develop apps** and pick the app.',
          open: 'https://admin.shopify.com/',
        },
        {
          text: 'Give your store’s address.',
          field: 'link',
          name: 'store',
          label: 'Your store',
          hint: 'yourstore.myshopify.com',
        },
        {
          text: 'Copy the **Admin API access token** and paste it here.',
          field: 'token',
          name: 'token',
          label: 'Admin API token',
          starts: 'shpat_',
        },
      ],
      check: 'We ask your store for its name.',
    }),
  ],

  dropbox: [
    {
      id: 'app',
      label: 'An app of your own',
      action: 'code',
      line: 'Make a small app of your own on Dropbox, then allow it once. It stays connected.',
      minutes: 4,
      steps: [
        {
          text: 'Open the Dropbox App Console and click **Create app**. Pick **Scoped access** and **Full Dropbox**, and name it **The Tessary …** with something of your own: each name is taken once.',
          open: 'https://www.dropbox.com/developers/apps/create',
        },
        {
          text: 'In **Permissions**, tick **account_info.read**, **files.metadata.read**, **files.content.read** and **files.content.write**, and click **Submit**.',
        },
        {
          text: 'In **Settings**, copy the **App key** and paste it here.',
          field: 'code',
          name: 'client',
          label: 'App key',
        },
        { text: 'Press **Get a code from Dropbox** and click **Allow**. Dropbox shows a code.' },
      ],
      start: 'Get a code from Dropbox',
      // biome-ignore lint/suspicious/noThenProperty: a step of the sheet, never awaited
      then: {
        text: 'Paste the code Dropbox shows.',
        field: 'code',
        name: 'code',
        label: 'Dropbox’s code',
      },
      check: 'We ask Dropbox whose account it is.',
    },
    paste({
      label: 'A key for a few hours',
      line: 'A key generated on your Dropbox app’s page. Dropbox stops it after four hours, so it is for a quick look.',
      minutes: 2,
      steps: [
        {
          text: 'Open your app in the Dropbox App Console, then **Settings**.',
          open: 'https://www.dropbox.com/developers/apps',
        },
        {
          text: 'Under **Generated access token**, click **Generate** and paste the key here.',
          field: 'token',
          name: 'token',
          label: 'Your key',
          starts: 'sl.',
        },
      ],
      check: 'We ask Dropbox whose account it is.',
    }),
  ],

  // No variables: anybody’s AWS key would show as a bucket.
  bucket: [
    paste({
      label: 'A bucket that speaks S3',
      line: 'A bucket of your own on Amazon S3, Cloudflare R2 or another service like them, with a key for it.',
      minutes: 5,
      steps: [
        {
          text: 'Make a bucket with your storage service, closed to the public, and give its name.',
          field: 'text',
          name: 'bucket',
          label: 'The bucket’s name',
        },
        {
          text: 'With any service but Amazon, give the address that it names for S3.',
          field: 'link',
          name: 'endpoint',
          label: 'Endpoint',
          hint: 'empty for Amazon S3',
          optional: true,
        },
        {
          text: 'Give the region that the bucket is in.',
          field: 'text',
          name: 'region',
          label: 'Region',
          hint: 'us-east-1 when empty',
          optional: true,
        },
        {
          text: 'Make an access key that may read, write and delete files in this bucket, and paste its ID.',
          field: 'code',
          name: 'keyId',
          label: 'Access key ID',
        },
        {
          text: 'Paste the secret that goes with it.',
          field: 'token',
          name: 'token',
          label: 'Secret access key',
        },
      ],
      check: 'We put a tiny file in it, read it by a link and delete it.',
    }),
  ],

  postgres: [
    paste({
      label: 'A read-only link',
      line: 'A connection link for a database user that can only read.',
      minutes: 5,
      steps: [
        {
          text: 'Make a database user that can only read, or ask whoever runs the database for one.',
        },
        {
          text: 'Paste the connection link for that user. It looks like **postgres://reader:password@db.example.com:5432/shop**.',
          field: 'link',
          name: 'token',
          label: 'Connection link',
          starts: 'postgres',
        },
      ],
      check: 'We connect, and count the tables it can read and the ones it could change.',
      env: ['DATABASE_URL'],
    }),
  ],
}

/** Why services that are known can’t be connected. */
export const NOT_YET: Record<string, string> = {
  apple: `Apple can’t be connected yet. It needs the part of the Tessary that reads Calendar, Reminders, Notes and Contacts on this ${computer}.`,
  youtube:
    'YouTube can’t be connected yet. It needs YouTube’s permissions on your own Google client, and the part of the Tessary that uploads.',
  instagram:
    'Instagram can’t be connected yet. It needs a Meta app with Instagram’s permissions, which Meta reviews first.',
  tiktok:
    'TikTok can’t be connected yet. It needs a TikTok developer app, which TikTok reviews before it may post.',
  x: 'X can’t be connected yet. It needs a paid X developer account, and the part of the Tessary that reads X.',
  linkedin: 'LinkedIn can’t be connected yet. LinkedIn only lets its partners read messages.',
  canva: 'Canva can’t be connected yet. It needs a Canva Connect app, which Canva reviews first.',
  mailchimp:
    'Mailchimp can’t be connected yet. It needs the part of the Tessary that builds and reads campaigns.',
  calendly:
    'Calendly can’t be connected yet. It needs the part of the Tessary that reads and books.',
  soundcloud:
    'SoundCloud can’t be connected yet. It needs a SoundCloud app, which SoundCloud approves one by one.',
  vimeo: 'Vimeo can’t be connected yet. It needs the part of the Tessary that uploads to it.',
  aws: 'AWS can’t be connected yet. It needs the part of the Tessary that reads AWS with a limited key.',
}
