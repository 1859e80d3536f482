import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { conRecuperados, type EstadoPorEnviar, encolarEstado } from '@/service/reparto/EstadoPorEnviar.ts'
import { type AccesoEntregas, enviarEstado } from '@/service/reparto/enviarEstado.ts'
import {
  guardarPendientesRepartidor,
  leerPendientesEnDisco,
  leerPendientesRepartidor,
} from '@/service/reparto/pendientesRepartidor.ts'
import {
  aplicarResultadosCola,
  type Enviado,
  esperaDeCola,
  pendientesDebidos,
} from '@/service/reparto/vueltaDeCola.ts'

/**
 * A driver's presses on their way to the backend. They lie in the device's storage, which another tab may write too:
 * it is read anew before each change.
 */
export class ColaEntregas {
  /** What still waits, as the screen shows it. */
  pendientes: readonly EstadoPorEnviar[]
  readonly #userId: string
  readonly #acceso: AccesoEntregas
  readonly #oyentes = new Set<() => void>()
  #alEnviar: ((enviados: readonly Enviado[]) => void) | null = null
  #enCurso = false
  #espera: ReturnType<typeof setTimeout> | undefined

  constructor(userId: string, acceso: AccesoEntregas) {
    this.#userId = userId
    this.#acceso = acceso
    this.pendientes = leerPendientesRepartidor(userId)
  }

  readonly suscribir = (oyente: () => void): (() => void) => {
    this.#oyentes.add(oyente)
    return () => this.#oyentes.delete(oyente)
  }

  /**
   * Sends what waits, now and whenever the network or the driver comes back, and tells of each round, until the
   * returned function is called.
   */
  abrir(alEnviar: (enviados: readonly Enviado[]) => void): () => void {
    this.#alEnviar = alEnviar
    const otraVez = () => void this.#enviar(true)
    const alMirar = () => {
      if (document.visibilityState === 'visible') otraVez()
    }
    const dejarLaRed = alVolverLaRed(otraVez)
    document.addEventListener('visibilitychange', alMirar)
    void this.#recuperar().then(otraVez)
    return () => {
      this.#alEnviar = null
      clearTimeout(this.#espera)
      document.removeEventListener('visibilitychange', alMirar)
      dejarLaRed()
    }
  }

  encolar(estado: Pick<EstadoPorEnviar, 'id' | 'status' | 'etiqueta' | 'pedido'>): void {
    this.#guardar(encolarEstado(leerPendientesRepartidor(this.#userId), estado, ahoraServidor()))
    void this.#enviar(true)
  }

  /** Takes up what a browser that was killed has lost of its `localStorage`. */
  async #recuperar(): Promise<void> {
    const enDisco = await leerPendientesEnDisco(this.#userId)
    if (enDisco.length > 0) this.#guardar(conRecuperados(leerPendientesRepartidor(this.#userId), enDisco))
  }

  /**
   * Sends one round: the presses whose turn it is, or all when `forzado`. What is added meanwhile belongs to the next
   * round.
   */
  async #enviar(forzado: boolean): Promise<void> {
    if (this.#enCurso) return
    this.#enCurso = true
    const cola = leerPendientesRepartidor(this.#userId)
    const enviados: Enviado[] = []
    for (const estado of forzado ? cola : pendientesDebidos(cola, ahoraServidor())) {
      enviados.push({ estado, resultado: await enviarEstado(this.#acceso, estado, ahoraServidor()) })
    }
    this.#enCurso = false
    this.#guardar(aplicarResultadosCola(leerPendientesRepartidor(this.#userId), enviados, ahoraServidor()))
    // Nobody looks any more: the rest is sent when the screen opens again.
    if (!this.#alEnviar) return
    this.#alEnviar(enviados)
    clearTimeout(this.#espera)
    const espera = esperaDeCola(this.pendientes, ahoraServidor())
    if (espera !== null) this.#espera = setTimeout(() => void this.#enviar(false), espera)
  }

  #guardar(cola: readonly EstadoPorEnviar[]): void {
    guardarPendientesRepartidor(this.#userId, cola)
    this.pendientes = cola
    for (const oyente of this.#oyentes) oyente()
  }
}
