/*
 * Keeps one certificate per instance, read or made on first use, and offers it to QZ Tray in two
 * ways. `revisarQz` hands it to `asegurarConfianzaQz` together with the settings and the window's
 * dialog; `guardarCertificado` writes its PEM text wherever the user chooses. Constructing the
 * object touches no disk.
 */
import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Ventana } from '../cascaron/Cascaron.ts'
import { asegurarConfianzaQz } from '../qz/asegurarConfianzaQz.ts'
import { type CertificadoCaja, cargarOCrear } from '../qz/cargarOCrear.ts'
import type { Equipo } from '../sistema/Equipo.ts'
import type { Configuracion } from './Configuracion.ts'

const PAGINA_QZ = 'https://qz.io/download/'

/** What this register signs with, and the menu's two ways to have QZ Tray trust it. */
export class CertificadoDeCaja {
  readonly #carpeta: string
  readonly #configuracion: Configuracion
  readonly #equipo: Equipo
  #cert: CertificadoCaja | undefined

  constructor(dirDatos: string, configuracion: Configuracion, equipo: Equipo) {
    this.#carpeta = join(dirDatos, 'qz')
    this.#configuracion = configuracion
    this.#equipo = equipo
  }

  /** Throws when the certificate can be neither read nor made; the next call tries again. */
  readonly cert = (): CertificadoCaja => {
    // The assignment happens only once `cargarOCrear` has returned, so an exception leaves `#cert`
    // unset.
    this.#cert ??= cargarOCrear(this.#carpeta)
    return this.#cert
  }

  async revisarQz(ventana: Ventana, forzar: boolean): Promise<void> {
    // `this.cert()` is called inside the `try`, so a certificate that cannot be had is logged like
    // any other failure and does not reject.
    try {
      // `readConfig` and `writeConfig` are passed detached from their object, so they must work
      // without `this`.
      await asegurarConfianzaQz({
        dialog: ventana.preguntar,
        cert: this.cert(),
        leerConfig: this.#configuracion.readConfig,
        guardarConfig: this.#configuracion.writeConfig,
        forzar,
        paginaQz: PAGINA_QZ,
        equipo: this.#equipo,
      })
    } catch (causa) {
      console.error('[caja] QZ Tray:', causa)
    }
  }

  async guardarCertificado(ventana: Ventana): Promise<void> {
    const ruta = await ventana.guardarComo({
      titulo: 'Guardar certificado de la Caja (QZ Tray)',
      nombre: 'override.crt',
      filtro: { nombre: 'Certificado', extensiones: ['crt', 'pem', 'txt'] },
    })
    // Without a chosen path nothing is written and no warning appears.
    if (!ruta) return
    try {
      await writeFile(ruta, this.cert().certPem)
    } catch (causa) {
      console.error('[caja] No se pudo guardar el certificado:', causa)
      await ventana.preguntar({
        tipo: 'advertencia',
        mensaje: 'No se guardó el certificado',
        detalle: 'Elige otra carpeta, por ejemplo Documentos: esta no deja escribir.',
        botones: ['Aceptar'],
        porDefecto: 0,
        alCerrar: 0,
      })
    }
  }
}
