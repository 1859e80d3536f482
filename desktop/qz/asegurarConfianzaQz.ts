/*
 * Leads a person through registering this register's certificate with QZ Tray. It stops early
 * where there is nothing to do: off Windows, without QZ Tray, when the certificate is already in
 * place or when it was put off. Otherwise it asks, copies with administrator rights and remembers
 * the outcome in the configuration, which decides whether the next unforced run asks again.
 */
import type { CuadroMensaje, MostrarCuadro } from '../sistema/CuadroMensaje.ts'
import { type Equipo, esteEquipo } from '../sistema/Equipo.ts'
import type { CertificadoCaja } from './cargarOCrear.ts'
import { carpetaQz } from './carpetaQz.ts'
import { copiarElevado } from './copiarElevado.ts'
import { estadoOverride } from './estadoOverride.ts'

/**
 * What the register's configuration remembers of QZ Tray's trust: for which certificate, and whether somebody put it
 * off.
 */
export interface RegistroQz {
  /**
   * Ties the record to one certificate: when another takes its place, an earlier postponement no
   * longer counts.
   */
  readonly huella: string
  readonly pospuesto?: true
}

/**
 * The one part of the configuration needed here; the type parameter lets the caller's other
 * settings pass through and be saved unchanged.
 */
export interface ConfigConQz {
  readonly qz?: RegistroQz
}

export type ResultadoConfianza = 'no_windows' | 'sin_qz' | 'instalado' | 'pospuesto' | 'registrado' | 'fallo'

export interface Confianza<Config extends ConfigConQz> {
  readonly dialog: MostrarCuadro
  readonly cert: CertificadoCaja
  readonly leerConfig: () => Config
  readonly guardarConfig: (config: Config) => void
  /** Whether somebody asked for it just now, so that an earlier "Ahora no" does not count. */
  readonly forzar: boolean
  /** Where QZ Tray is downloaded from. */
  readonly paginaQz: string
  /**
   * Both this and `entorno` default to the real machine, so a test can put its own in their place.
   */
  readonly equipo?: Pick<Equipo, 'plataforma' | 'ejecutar'>
  readonly entorno?: NodeJS.ProcessEnv
}

/** Has QZ Tray trust this register, so that it prints without asking "Allow" each time. */
export async function asegurarConfianzaQz<Config extends ConfigConQz>({
  dialog,
  cert: { certPem, huella },
  leerConfig,
  guardarConfig,
  forzar,
  paginaQz,
  equipo = esteEquipo,
  entorno = process.env,
}: Confianza<Config>): Promise<ResultadoConfianza> {
  if (equipo.plataforma !== 'win32') return 'no_windows'
  const carpeta = carpetaQz(entorno)
  if (!carpeta) {
    if (forzar) await dialog(sinQz(paginaQz))
    return 'sin_qz'
  }
  // The configuration is read anew each time: the person may have changed restaurants while a box was open.
  const recordar = (qz: RegistroQz) => guardarConfig({ ...leerConfig(), qz })

  const estado = estadoOverride(carpeta, certPem)
  const { qz } = leerConfig()
  if (estado === 'instalado') {
    // Saves only when something changes: another fingerprint, or a postponement left over although
    // the certificate is now in place, for example because it was copied by hand.
    if (qz?.huella !== huella || qz.pospuesto) recordar({ huella })
    return 'instalado'
  }
  // Reached only when the certificate is not in place. A request from the menu passes over it, and
  // so does a fingerprint other than the one put off.
  if (!forzar && qz?.pospuesto && qz.huella === huella) return 'pospuesto'

  // Anything but button 0 puts it off, including closing the box, which answers 1.
  if ((await dialog(pregunta(estado))) !== REGISTRAR) {
    recordar({ huella, pospuesto: true })
    return 'pospuesto'
  }
  if (!(await copiarElevado({ carpeta, certPem }, equipo.ejecutar))) {
    // A failed copy is remembered as put off, so the next unforced run returns without asking. It
    // is saved before the box opens, so it holds even if the app ends while the box is on screen.
    recordar({ huella, pospuesto: true })
    await dialog(NO_SE_REGISTRO)
    return 'fallo'
  }
  // Recorded only after the copy succeeded; the box after it matters because QZ Tray has to be
  // restarted.
  recordar({ huella })
  await dialog(LISTO)
  return 'registrado'
}

/**
 * The place of 'Registrar' in `botones` below; the two must move together, or another button would
 * start the copy.
 */
const REGISTRAR = 0
const ENTENDIDO = { botones: ['Aceptar'], porDefecto: 0, alCerrar: 0 } as const

const sinQz = (paginaQz: string): CuadroMensaje => ({
  ...ENTENDIDO,
  tipo: 'informacion',
  mensaje: 'QZ Tray no está instalado en esta PC',
  detalle: `Instálalo desde ${paginaQz} y vuelve a intentarlo desde el menú (Alt) → Tavrix Caja → Registrar certificado en QZ Tray.`,
})

/**
 * The text depends on whether another certificate would be replaced, since browsers on this
 * computer would then be asked again.
 */
const pregunta = (estado: 'otro' | 'ninguno'): CuadroMensaje => ({
  tipo: 'pregunta',
  mensaje: 'Registrar la impresión de esta Caja en QZ Tray',
  detalle: `${
    estado === 'otro'
      ? 'QZ Tray ya tiene un certificado de impresión (por ejemplo, el del POS en el navegador). Se guardará una copia y se pondrá el de esta Caja; el POS abierto en un navegador de ESTA PC volverá a preguntar "Allow" al imprimir.'
      : 'Así la Caja imprime directo (también sin internet) y QZ Tray deja de preguntar "Allow".'
  }\n\nWindows pedirá permiso de administrador una sola vez.`,
  botones: ['Registrar', 'Ahora no'],
  porDefecto: REGISTRAR,
  alCerrar: 1,
})

const NO_SE_REGISTRO: CuadroMensaje = {
  ...ENTENDIDO,
  tipo: 'advertencia',
  mensaje: 'No se registró el certificado',
  detalle:
    'Sin el permiso de administrador QZ Tray seguirá preguntando "Allow" al imprimir. Puedes reintentarlo desde el menú (Alt) → Tavrix Caja → Registrar certificado en QZ Tray, o copiar el certificado a mano (menú → Guardar certificado de la Caja…) como C:\\Program Files\\QZ Tray\\override.crt.',
}

const LISTO: CuadroMensaje = {
  ...ENTENDIDO,
  tipo: 'informacion',
  mensaje: 'Listo. Reinicia QZ Tray',
  detalle:
    'Cierra QZ Tray (ícono junto al reloj → Exit) y ábrelo otra vez desde el menú Inicio. Después la Caja imprime sin preguntar, con o sin internet.',
}
