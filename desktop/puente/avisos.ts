/*
 * Words the two notes that the page's window can show and turns their buttons into messages for
 * the main process. They sit on opposite sides under different ids, so both can be open at once,
 * while a repeated notice adds no second copy.
 */
import { avisoFlotante } from './avisoFlotante.ts'
import type { Canal } from './Canal.ts'

const MAX_VERSION = 20

export function mostrarAvisoConexion(canal: Canal): void {
  avisoFlotante({
    id: 'tavrix-caja-aviso',
    lado: 'left',
    mensaje: 'Volvió el internet. Recarga cuando termines la venta para usar la versión en línea.',
    principal: { texto: 'Recargar', alPulsar: () => canal.avisar('recargarEnLinea') },
    secundario: { texto: 'Después', alPulsar: () => canal.avisar('posponerAvisoConexion') },
  })
}

export function mostrarAvisoActualizacion(canal: Canal, noticia: { readonly version?: unknown }): void {
  // Version `1.2.0` reads as ` (1.2.0)` in the message; anything but text becomes empty, and the
  // brackets go with it.
  const version = typeof noticia.version === 'string' ? noticia.version.slice(0, MAX_VERSION) : ''
  avisoFlotante({
    id: 'tavrix-caja-actualizacion',
    lado: 'right',
    mensaje: `Hay una nueva versión de Tavrix Caja${version && ` (${version})`}. Reinicia cuando termines la venta; si no, se instala al cerrar la Caja.`,
    principal: { texto: 'Reiniciar y actualizar', alPulsar: () => canal.avisar('instalarActualizacion') },
    secundario: { texto: 'Después', alPulsar: () => canal.avisar('posponerActualizacion') },
  })
}
