/** Where a message came from, and to which account. A chat is often called as whoever writes in it. */
export function placeWords(place: string, account?: string, who?: string): string {
  return [place !== who && place, account !== who && account].filter(Boolean).join(' · ')
}
