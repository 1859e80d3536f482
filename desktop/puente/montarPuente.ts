/*
 * Chooses by address what a page may ask of the main process. Local screens get two operations,
 * the restaurant's own page gets the register's data and printing, and other pages get nothing.
 * The page's arguments are brought to the expected types here before they go into the channel.
 */
import { mostrarAvisoActualizacion, mostrarAvisoConexion } from './avisos.ts'
import type { Canal } from './Canal.ts'
import type { InfoCaja } from './Mensajes.ts'

/** Runs in every page of the app's window before the page's own scripts, and decides what the page gets. */
export function montarPuente(canal: Canal): void {
  if (location.protocol === 'file:') {
    canal.exponer(pantallaLocal(canal))
    return
  }
  const info = preguntar(canal)
  // Without an origin, or on a page of another one, it ends before anything is exposed or listened
  // to.
  if (!info?.origen || info.origen !== location.origin) return
  canal.exponer(puntoDeVenta(canal, info))
  canal.escuchar('volvioInternet', () => mostrarAvisoConexion(canal))
  canal.escuchar('actualizacionLista', (noticia) => mostrarAvisoActualizacion(canal, noticia))
}

function preguntar(canal: Canal): InfoCaja | null {
  try {
    return canal.preguntar() as InfoCaja | null
  } catch {
    // A failed question counts as no answer: the page loads without a bridge instead of the script
    // breaking off.
    return null
  }
}

function puntoDeVenta(canal: Canal, { origen, host, slug, version, copiaLocal, plataforma }: InfoCaja) {
  return {
    esCaja: true,
    origen,
    host,
    slug,
    version,
    copiaLocal: copiaLocal === true,
    plataforma,
    certificadoQz: () => canal.pedir('certificadoQz'),
    firmarQz: (peticion: unknown) => canal.pedir('firmarQz', String(peticion)),
    recargarEnLinea: () => canal.avisar('recargarEnLinea'),
    impresoras: () => canal.pedir('impresoras'),
    buscarImpresorasRed: () => canal.pedir('buscarImpresorasRed'),
    // Data that are not bytes become an empty array, so the request still goes out and the page
    // gets its answer.
    imprimir: (destino: unknown, datos: unknown) =>
      canal.pedir('imprimir', texto(destino), datos instanceof Uint8Array ? datos : new Uint8Array()),
  }
}

function pantallaLocal(canal: Canal) {
  return {
    // Only a real `true` confirms; a text such as 'true' or a 1 counts as no.
    guardarRestaurante: (direccion: unknown, confirmado: unknown) =>
      canal.pedir('guardarRestaurante', texto(direccion), confirmado === true),
    reintentar: (destino: unknown) => canal.avisar('reintentar', texto(destino)),
  }
}

/**
 * Null and undefined become empty text, not the words 'null' and 'undefined'.
 */
const texto = (valor: unknown): string => String(valor ?? '')
