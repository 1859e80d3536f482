import { createHash, X509Certificate } from 'node:crypto'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { getCACertificates, setDefaultCACertificates } from 'node:tls'
import { type ConnectOverCDPTransport, chromium, type Page } from '@playwright/test'
import type { Ventana } from '../../desktop/cascaron/Cascaron.ts'
import { CascaronChromium } from '../../desktop/cascaron/chromium/CascaronChromium.ts'
import type { Conexion } from '../../desktop/cascaron/chromium/Conexion.ts'
import { iniciarCaja } from '../../desktop/principal/iniciarCaja.ts'
import { crearCertificado } from '../../desktop/qz/crearCertificado.ts'
import type { Equipo } from '../../desktop/sistema/Equipo.ts'
import { ajustesDeRecorridos } from '../../server/pruebas/ajustesDeRecorridos.ts'

const SOLO_ESTA_MAQUINA =
  '--host-resolver-rules=MAP * ~NOTFOUND , EXCLUDE 127.0.0.1 , EXCLUDE localhost , EXCLUDE *.localhost'

interface Cifrado {
  readonly key: string
  readonly cert: string
}

const cifrados = new Map<string, Cifrado>()

/**
 * A host's certificate. This process trusts it from then on, and so do registers that are told to. Each host has one of
 * its own: of two certificates that bear the same name, only the first would be looked at.
 */
export function cifrar(host: string): Cifrado {
  const hecho = cifrados.get(host)
  if (hecho) return hecho
  const { llavePem: key, certPem: cert } = crearCertificado({ cn: host })
  setDefaultCACertificates([...getCACertificates(), cert])
  cifrados.set(host, { key, cert })
  return { key, cert }
}

interface Registradora {
  readonly entorno: NodeJS.ProcessEnv
  readonly equipo?: Equipo
  readonly cifrado?: Cifrado
  readonly dirCopia?: string
  /** Where the register keeps what must stay; left out, a folder that goes with it. */
  readonly dirDatos?: string
}

/** Opens the cash-register app as it runs on a restaurant's computer, and its window as a page. */
export async function abrirEscritorio({ entorno, equipo, cifrado, dirCopia, ...resto }: Registradora) {
  const dirDatos = resto.dirDatos ?? (await mkdtemp(join(tmpdir(), 'tavrix-caja-')))
  const abiertasFuera: string[] = []
  const caja = new CascaronChromium({
    navegador: {
      ejecutable: process.env.CHROMIUM ?? chromium.executablePath(),
      oculto: true,
      argumentos: [SOLO_ESTA_MAQUINA, ...(cifrado ? [confiarEn(cifrado)] : [])],
    },
    escritorio: {
      preguntar: async () => 0,
      guardarComo: async () => null,
      abrirFuera: async (url) => void abiertasFuera.push(url),
      impresoras: async () => ['Tickets'],
    },
    dirDatos,
    dirCopia: dirCopia ?? ajustesDeRecorridos().carpetaCliente,
  })
  const cargada = Promise.withResolvers<Ventana>()
  const crearVentana = caja.crearVentana.bind(caja)
  caja.crearVentana = (opciones) => {
    const nueva = crearVentana(opciones)
    const alCargar = nueva.alCargar.bind(nueva)
    nueva.alCargar = (oyente) =>
      alCargar(() => {
        oyente()
        cargada.resolve(nueva)
      })
    return nueva
  }
  await iniciarCaja(caja, { entorno, equipo })
  // Whoever joins in the middle of a navigation may wait for its end for ever.
  const ventana = await cargada.promise
  const navegador = await chromium.connectOverCDP(await comoTransporte(caja.conexion))
  const [pagina] = navegador.contexts().flatMap((contexto) => contexto.pages())
  return {
    caja,
    pagina: pagina as Page,
    ventana,
    abiertasFuera,
    async cerrar() {
      await navegador.close()
      caja.salir()
      await caja.terminado
      if (!resto.dirDatos) await rm(dirDatos, { recursive: true, force: true, maxRetries: 5 })
    },
  }
}

/** Has the browser trust this key alone, for which it would otherwise need a certificate of the system. */
function confiarEn({ cert }: Cifrado): string {
  const llave = new X509Certificate(cert).publicKey.export({ type: 'spki', format: 'der' })
  return `--ignore-certificate-errors-spki-list=${createHash('sha256').update(llave).digest('base64')}`
}

/** Lets the test library speak to the browser on the register's own line, as a second party. */
async function comoTransporte(conexion: Conexion): Promise<ConnectOverCDPTransport> {
  const { sessionId: raiz } = (await conexion.enviar('Target.attachToBrowserTarget')) as { sessionId: string }
  const propias = new Set([raiz])
  const transporte: ConnectOverCDPTransport = {
    async send(mensaje) {
      const { id, method, params, sessionId } = mensaje as {
        id: number
        method: string
        params: unknown
        sessionId?: string
      }
      const respuesta = await conexion.enviar(method, params, sessionId ?? raiz).then(
        (result) => ({ result }),
        (causa: Error) => ({ error: { message: causa.message } }),
      )
      transporte.onmessage?.({ id, sessionId, ...respuesta })
    },
    close: () => transporte.onclose?.(),
  }
  conexion.alOcurrir(({ method, params, sessionId }) => {
    if (!sessionId || !propias.has(sessionId)) return
    if (method === 'Target.attachedToTarget') propias.add((params as { sessionId: string }).sessionId)
    transporte.onmessage?.({ method, params, ...(sessionId === raiz ? {} : { sessionId }) })
  })
  return transporte
}
