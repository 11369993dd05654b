/** How a call names one of several accounts. */
export const ACCOUNT = 'the Figma account’s email, like ada@example.com'
