const SIGNED = 'Status: signed by a developer certificate issued by Apple for distribution'
const NOTARIZED = 'Notarization: trusted by the Apple notary service'

/** The package’s own certificate: the chain goes on below it. */
const INSTALLER = /^[ \t]*1\.[ \t]+Developer ID Installer: .*\(([A-Z0-9]{10})\)$/m

/** What is wrong with a package, from what `pkgutil --check-signature` printed; undefined when nothing is. */
export function checkPkgSignature(printed: string, team: string): string | undefined {
  if (!printed.includes(SIGNED)) {
    return 'This package isn’t signed by a developer certificate Apple issued.'
  }
  if (!printed.includes(NOTARIZED)) return 'This package isn’t notarized by Apple.'
  const signer = INSTALLER.exec(printed)?.[1]
  if (!signer) return 'This package isn’t signed with a Developer ID Installer certificate.'
  if (signer === team) return undefined
  return `This package is signed by another team (${signer}), not Apple’s container team.`
}
