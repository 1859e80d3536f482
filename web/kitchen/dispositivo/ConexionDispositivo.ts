import {
  borrarCredencial,
  type CredencialCocina,
  guardarCredencial,
  leerCredencial,
} from '@/kitchen/dispositivo/CredencialCocina.ts'
import {
  conectarDispositivoCocina,
  esperaReintento,
  type FalloConexion,
} from '@/kitchen/dispositivo/conectarDispositivoCocina.ts'
import { Oyentes } from '@/ui/Oyentes.ts'

export interface EstadoDispositivo {
  readonly conectando: boolean
  /** A kept code is being used: nobody has to type anything. */
  readonly automatica: boolean
  readonly reintento: { readonly en: number; readonly mensaje: string | null } | null
  readonly error: string | null
}

const QUIETA: EstadoDispositivo = { conectando: false, automatica: false, reintento: null, error: null }

/** Connects a kitchen's tablet by its code: once by hand, and by itself from then on, for as long as it takes. */
export class ConexionDispositivo {
  readonly #oyentes = new Oyentes()
  #estado = QUIETA
  #company: string | null = null
  #intentos = 0
  #reloj: ReturnType<typeof setTimeout> | undefined
  #cerrada = false

  readonly leer = (): EstadoDispositivo => this.#estado

  readonly suscribir = this.#oyentes.suscribir

  /** Nobody is signed in: a tablet that knows its code signs in by itself. */
  readonly buscar = (company: string | null): void => {
    this.#company = company
    this.#cerrada = false
    if (this.#estado.conectando) return
    // Nobody is asked for a code until it is known whether the tablet has kept one.
    this.#cambiar({ ...QUIETA, automatica: true })
    void this.#intentarGuardada()
  }

  /** Somebody is signed in, or the page has gone. An answer that is still on its way changes nothing any more. */
  readonly descansar = (): void => {
    clearTimeout(this.#reloj)
    this.#cerrada = true
    this.#intentos = 0
    this.#cambiar(QUIETA)
  }

  /** The network is back, or somebody looks at the tablet: no reason to wait any longer. */
  readonly apurar = (): void => {
    if (this.#estado.reintento && !this.#estado.conectando && document.visibilityState !== 'hidden') {
      void this.#intentarGuardada()
    }
  }

  readonly conectar = (credencial: CredencialCocina): Promise<void> =>
    this.#intentarConexion(credencial, false)

  async #intentarGuardada(): Promise<void> {
    const credencial = await leerCredencial(this.#company)
    if (this.#cerrada) return
    if (credencial) await this.#intentarConexion(credencial, true)
    else if (!this.#estado.conectando) this.#cambiar(QUIETA)
  }

  async #intentarConexion(credencial: CredencialCocina, automatica: boolean): Promise<void> {
    if (this.#estado.conectando) return
    clearTimeout(this.#reloj)
    this.#cambiar({ conectando: true, automatica, reintento: null, error: null })
    const resultado = await conectarDispositivoCocina(credencial)
    if (resultado.ok) await guardarCredencial(credencial)
    if (this.#cerrada) return
    // The page goes on waiting until the new session shows who it is.
    if (resultado.ok) this.#intentos = 0
    else if (automatica) this.#alFallarSola(resultado)
    else this.#cambiar({ ...QUIETA, error: mensajeEscrito(resultado) })
  }

  #alFallarSola({ tipo, status, mensaje }: FalloConexion): void {
    if (tipo === 'invalido') {
      borrarCredencial()
      const error = 'El código de cocina de este dispositivo ya no es válido. Ingrésalo de nuevo.'
      this.#cambiar({ ...QUIETA, error })
      return
    }
    const espera = esperaReintento(this.#intentos++, status)
    this.#reloj = setTimeout(() => void this.#intentarGuardada(), espera)
    this.#cambiar({ ...QUIETA, automatica: true, reintento: { en: Date.now() + espera, mensaje } })
  }

  #cambiar(estado: EstadoDispositivo): void {
    this.#estado = estado
    this.#oyentes.avisar()
  }
}

function mensajeEscrito({ tipo, mensaje }: FalloConexion): string {
  if (tipo === 'invalido') return 'Código incorrecto. Verifícalo e intenta de nuevo.'
  return mensaje ?? 'No se pudo conectar. Revisa el internet.'
}
