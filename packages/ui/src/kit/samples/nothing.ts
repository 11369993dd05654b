/** What a sample’s press does. */
export const nothing = () => {}
