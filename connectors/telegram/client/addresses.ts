/** https://core.telegram.org/bots/api */
const API = 'https://api.telegram.org'

/** The public pages of people, chats and messages. */
export const LINKS = 'https://t.me'

/** How a call names one of several accounts. */
export const ACCOUNT = 'the Telegram bot, like acme_bot'

export const methodAddress = (token: string, method: string) => `${API}/bot${token}/${method}`
