/** How a link in a mail has led to this page. */
export type Llegada =
  | {
      /** It still has to be used, which the page asks first: whatever scans mails has opened their links before anybody else. */
      readonly tipo: 'sinUsar'
      readonly token_hash: string
      readonly clase: string
      /** Whose mail it was sent to, as the address says. */
      readonly correo: string
    }
  | {
      /** It has brought the keys to an account, and nobody has said yet whether to take them. */
      readonly tipo: 'conLlaves'
      readonly access_token: string
      readonly refresh_token: string
      readonly paraClaveNueva: boolean
    }
  | {
      readonly tipo: 'abierta'
      readonly paraClaveNueva: boolean
      /** The restaurant that made the account, where its person has not said yet whether he works there. */
      readonly equipo: string | null
    }
  /** An account is to get another address, and the link in the other mail is still to be opened. */
  | { readonly tipo: 'aMedias' }
  /** It had run out, or was used before. */
  | { readonly tipo: 'fallida' }

function leerLlegada(fragmento: string): Llegada | null {
  const marcas = new URLSearchParams(fragmento.slice(1))
  const access_token = marcas.get('access_token')
  const refresh_token = marcas.get('refresh_token')
  if (access_token && refresh_token) {
    return {
      tipo: 'conLlaves',
      access_token,
      refresh_token,
      paraClaveNueva: marcas.get('type') === 'recovery',
    }
  }
  const token_hash = marcas.get('token_hash')
  if (token_hash) {
    return {
      tipo: 'sinUsar',
      token_hash,
      clase: marcas.get('type') ?? '',
      correo: marcas.get('email') ?? '',
    }
  }
  if (marcas.has('message')) return { tipo: 'aMedias' }
  return access_token || marcas.has('error') || marcas.has('error_code') ? { tipo: 'fallida' } : null
}

let llegada = leerLlegada(globalThis.location?.hash ?? '')
// Whatever else the address says: left there, the keys would go along to wherever the page leads on. The whole address,
// because a path that begins with two slashes would name another host, and be refused.
if (llegada) history.replaceState(history.state, '', location.href.replace(/#.*/, ''))

/** Read out of the address before any other code of the page runs. */
export function llegadaPorEnlace(): Llegada | null {
  return llegada
}

export function cambiarLlegada(nueva: Llegada | null): void {
  llegada = nueva
}
