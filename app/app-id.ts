/** What the system knows the installed app by. */
export const APP_ID = 'example.thetessary.app'
