/*
 * Compares where a domain's records lead with where the platform's own target leads, and words the
 * result for the owner. The lookups run side by side, then comparar judges the host, and the bare
 * domain where it applies, against the target's addresses. Whether the site answers is not known
 * here: the caller tries it afterwards, adds sitio and sets raiz.ok and raiz.http anew.
 */
import { consultarDns } from './consultarDns.ts'
import { comoSeEscribe, raizDe } from './leerHost.ts'
import { type ProveedorDeDominio, proveedorDeDominio } from './proveedorDeDominio.ts'

interface Revision {
  readonly ok: boolean
  readonly mensaje?: string
}

/** What the last look at a domain's records found, and what its owner does next. */
export interface Guia {
  readonly dns: Revision
  readonly sitio: boolean
  readonly raiz: {
    readonly aplica: boolean
    /**
     * Also true where aplica is false, so that a bare domain that plays no part holds nothing up.
     */
    readonly ok: boolean
    readonly host: string
    readonly dns?: Revision
    readonly http: boolean
    readonly pasos?: readonly string[]
    readonly registro?: { readonly tipo: string; readonly nombre: string; readonly valor: string }
  }
  readonly proveedor?: ProveedorDeDominio
}

export const nombreDelTxt = (host: string): string => `_tavrix.${host}`

export const leerTxt = async (host: string): Promise<readonly string[]> =>
  (await consultarDns(nombreDelTxt(host), 'TXT')).TXT

/** Looks up where a host leads, and the bare domain with it where that one belongs to the host. */
export async function revisarDns(host: string, destino: string): Promise<Omit<Guia, 'sitio'>> {
  const raiz = raizDe(host)
  const aplica = host === `www.${raiz}`
  // The target is looked up as well, since a host can lead there by address records alone, with no
  // CNAME to compare.
  const [nuestras, suyas, deLaRaiz, { NS }] = await Promise.all([
    buscarDestino(destino),
    buscarDestino(host),
    aplica ? buscarDestino(raiz) : null,
    consultarDns(raiz, 'NS'),
  ])
  const dnsRaiz = deLaRaiz && comparar(raiz, deLaRaiz, nuestras, destino)
  // An address without a colon is IPv4, the only kind an A record takes. If the target has none,
  // registro and pasos are left out.
  const direccion = nuestras.direcciones.find((una) => !una.includes(':'))
  const proveedor = proveedorDeDominio(raiz, NS)
  return {
    dns: comparar(host, suyas, nuestras, destino),
    raiz: {
      aplica,
      host: raiz,
      ok: !aplica,
      http: false,
      ...(dnsRaiz && { dns: dnsRaiz }),
      ...(direccion && {
        registro: { tipo: 'A', nombre: '@', valor: direccion },
        pasos: [
          'Si ya hay un registro A con el nombre «@», edítalo; si hay varios, deja solo este.',
          'Si hay registros AAAA con el nombre «@», bórralos.',
        ],
      }),
    },
    ...(proveedor && { proveedor }),
  }
}

interface Destino {
  readonly nombres: readonly string[]
  readonly direcciones: readonly string[]
}

async function buscarDestino(host: string): Promise<Destino> {
  // Both kinds count: a visitor whose phone prefers the other one would land on the provider's advertisements.
  const [cuatro, seis] = await Promise.all([consultarDns(host, 'A'), consultarDns(host, 'AAAA')])
  return { nombres: [...cuatro.CNAME, ...seis.CNAME], direcciones: [...cuatro.A, ...seis.AAAA] }
}

/**
 * A CNAME to destino is enough, whatever the addresses. Otherwise each address must be one of
 * ours: if ours are A and B, a host at A passes, while one at A and C fails because of C.
 */
function comparar(host: string, suyo: Destino, nuestro: Destino, destino: string): Revision {
  if (suyo.nombres.includes(destino)) return { ok: true }
  const ajena = suyo.direcciones.find((una) => !nuestro.direcciones.includes(una))
  if (suyo.direcciones.length > 0 && !ajena) return { ok: true }
  const lugar = suyo.nombres[0] ?? ajena
  // Neither a name nor an address was found, so there is no wrong record to tell of and mensaje
  // stays out.
  if (!lugar) return { ok: false }
  return {
    ok: false,
    mensaje: `${comoSeEscribe(host)} apunta ahora a ${lugar}, que no es Tavrix. Cambia ese registro.`,
  }
}
