/**
 * Takes the place, in the client's build, of the library's sign-in with a device's own keys, which nobody is offered
 * here. Every visitor of a restaurant's site would load it.
 */
export class WebAuthnApi {}

export const browserSupportsWebAuthn = () => false

function sinUso(): never {
  throw new Error('The client is built without this part: see vite.config.ts')
}

export {
  sinUso as createCredential,
  sinUso as deserializeCredentialCreationOptions,
  sinUso as deserializeCredentialRequestOptions,
  sinUso as getCredential,
  sinUso as serializeCredentialCreationResponse,
  sinUso as serializeCredentialRequestResponse,
  sinUso as webAuthnAbortService,
}
