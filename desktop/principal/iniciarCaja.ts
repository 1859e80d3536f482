/*
 * Builds the parts of the register and joins them, mostly by passing functions such as
 * currentOrigin and abierta, so that each part asks for the present value instead of keeping a
 * copy. Message and page rules are handed to the shell before its listo is awaited; permissions,
 * the local copy, the menu and the window follow. Page messages pass through atenderMensajes to
 * the handlers written here, which lead to printing, the certificate, the configuration or the
 * window. Updates start last, after the window exists.
 */
import {
  iniciarActualizaciones,
  type ServicioDeActualizaciones,
} from '../actualizaciones/iniciarActualizaciones.ts'
import type { Cascaron } from '../cascaron/Cascaron.ts'
import { guardarRestaurante } from '../direccion/guardarRestaurante.ts'
import { configurar } from '../impresion/configurar.ts'
import { destinoRedValido, esDestinoRed } from '../impresion/DestinoRed.ts'
import { listar } from '../impresion/listar.ts'
import { firmar } from '../qz/firmar.ts'
import { payloadQzValido } from '../seguridad/payloadQzValido.ts'
import { permisoPermitido } from '../seguridad/permisoPermitido.ts'
import { type Equipo, esteEquipo } from '../sistema/Equipo.ts'
import { leerAjustesCaja } from './AjustesCaja.ts'
import { atenderMensajes } from './atenderMensajes.ts'
import { buildMenu } from './buildMenu.ts'
import { CertificadoDeCaja } from './CertificadoDeCaja.ts'
import { Configuracion } from './Configuracion.ts'
import { instalarCopiaLocal } from './instalarCopiaLocal.ts'
import { Reconexion } from './Reconexion.ts'
import { reglasDePaginas } from './reglasDePaginas.ts'
import { reglasDeRemitente } from './reglasDeRemitente.ts'
import { slugDe } from './slugDe.ts'
import { VentanaDeCaja } from './VentanaDeCaja.ts'
import { VentasDejadas } from './VentasDejadas.ts'

/** The answer reaches the setup screen before the point of sale takes its place. */
const ANTES_DE_ABRIR_MS = 50

interface Alrededor {
  readonly entorno?: NodeJS.ProcessEnv
  readonly equipo?: Equipo
}

/** The cash register: one window on the point of sale of the one restaurant that this computer belongs to. */
export async function iniciarCaja(
  cascaron: Cascaron,
  { entorno = process.env, equipo = esteEquipo }: Alrededor = {},
): Promise<void> {
  const { dirDatos, empaquetada, plataforma, version, pedir } = cascaron
  const ajustes = leerAjustesCaja(entorno, empaquetada)
  const configuracion = new Configuracion(dirDatos, ajustes.origenForzado)
  const { currentOrigin, readConfig, writeConfig } = configuracion
  const ventana = new VentanaDeCaja(cascaron, configuracion, ajustes.dominio)
  const { abierta, pantallas } = ventana
  const certificado = new CertificadoDeCaja(dirDatos, configuracion, equipo)
  const reconexion = new Reconexion({ currentOrigin, ventana: abierta, pedir })
  const impresion = configurar({ dirDatos, equipo })
  // Stays undefined until the end of the start, hence the optional calls in the handlers, which do
  // nothing before then.
  let actualizaciones: ServicioDeActualizaciones | undefined

  // The list is asked of the open window; with none open it is empty, not an error.
  const instaladas = async () => {
    const quienSabe = abierta()
    return quienSabe ? listar(quienSabe) : []
  }
  const mensajes = atenderMensajes({
    remitentes: reglasDeRemitente({ ventana: abierta, currentOrigin, pantallas }),
    info() {
      const origen = currentOrigin()
      // Without an origin, URL.parse('') gives null instead of throwing, so host becomes null too.
      const host = URL.parse(origen ?? '')?.host ?? null
      const { copiaLocal } = reconexion
      return { origen, host, slug: slugDe(origen, ajustes.dominio), version, copiaLocal, plataforma }
    },
    peticiones: {
      certificadoQz: () => certificado.cert().certPem,
      firmarQz: (texto) =>
        firmar(certificado.cert().llave, payloadQzValido(texto, { impresoraRedPermitida: destinoRedValido })),
      impresoras: instaladas,
      buscarImpresorasRed: () => impresion.buscarEnRed(),
      async imprimir(destino, datos) {
        // A network destination does not need the installed printers, so the lookup is skipped and
        // an empty list passed. Any other value, even one that is not a string, goes on to
        // imprimir with the real list.
        const enRed = typeof destino === 'string' && esDestinoRed(destino)
        return impresion.imprimir(destino, datos, { instaladas: enRed ? [] : await instaladas() })
      },
      // The arguments are whatever the page sent: a missing address becomes '', and only a literal
      // true counts as confirmation.
      guardarRestaurante: (escrito, confirmado) =>
        guardarRestaurante(String(escrito ?? ''), confirmado === true, {
          dominio: ajustes.dominio,
          empaquetada,
          pedir,
          guardar(restaurante) {
            // The old values go first, so the restaurant's fields win and other fields, such as
            // those for the certificate, survive. writeConfig replaces the whole file, so leaving
            // them out would lose them.
            writeConfig({ ...readConfig(), ...restaurante })
            setTimeout(() => abierta()?.cargar(`${restaurante.origin}/pos`), ANTES_DE_ABRIR_MS)
          },
        }),
    },
    avisos: {
      recargarEnLinea: () => abierta()?.recargar(),
      posponerAvisoConexion: () => reconexion.posponer(),
      instalarActualizacion: () => actualizaciones?.instalarAhora(),
      posponerActualizacion: () => actualizaciones?.posponer(),
      reintentar: (destino) => ventana.reintentar(destino),
    },
  })

  cascaron.obedecer({
    herramientas: ajustes.herramientas,
    ...reglasDePaginas({ currentOrigin, pantallas, abrirFuera: (url) => cascaron.abrirFuera(url) }),
    ...mensajes,
  })
  cascaron.alCerrarVentanas(() => {
    // On macOS the app stays alive without windows, and alActivar below opens a new one.
    if (plataforma !== 'darwin') cascaron.salir()
  })
  // What stands above only prepares and registers; the rules are thus in place before the first
  // page can load.
  await cascaron.listo

  cascaron.instalarPermisos((permiso, url) => permisoPermitido(permiso, url, currentOrigin()))
  if (!ajustes.sinCopia) instalarCopiaLocal(cascaron, { currentOrigin, alNavegar: reconexion.alNavegar })
  // A certificate that cannot be created must not keep the register from opening, so the error is
  // only logged. A page that asks for it later calls cert() again and gets its own error.
  try {
    certificado.cert()
  } catch (causa) {
    console.error('[caja] No se pudo crear el certificado de QZ Tray:', causa)
  }
  cascaron.ponerMenu(buildMenu({ ventana, certificado, currentOrigin, herramientas: ajustes.herramientas }))

  // The callback reads actualizaciones when a page loads, not now, so it can be created before the
  // updates have started.
  const createWindow = () => ventana.createWindow(() => actualizaciones?.alCargarPagina())
  createWindow()
  new VentasDejadas(cascaron, currentOrigin).vigilar()
  actualizaciones = iniciarActualizaciones(
    {
      empaquetada,
      plataforma,
      sinActualizar: ajustes.sinActualizar,
      cargarActualizador: () => cascaron.cargarActualizador(),
    },
    abierta,
  )
  cascaron.alActivar(() => {
    // Activation may come while the window is still open; a second createWindow would replace the
    // reference to the first.
    if (!abierta()) createWindow()
  })
}
