import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'
import { leerConexion, marcarEnLinea, marcarSinConexion } from '@/core/conexion/conexion.ts'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { pedirAlmacenPersistente } from '@/core/local/pedirAlmacenPersistente.ts'
import { protegerPin } from '@/core/local/pinProtegido.ts'
import { leerSesionCaja } from '@/core/local/sesionCajaGuardada.ts'
import { ColaOperaciones, type OrigenOperacion } from '@/pos/cola/ColaOperaciones.ts'
import { type ConteosCola, contarCola, porEnviar, porRegistrar } from '@/pos/cola/consultasCola.ts'
import { crearEmisorCola } from '@/pos/cola/crearEmisorCola.ts'
import { registrarDeOtros } from '@/pos/cola/deOtros.ts'
import { cadenaDependientes, estaBloqueada, type OperacionNueva, porId } from '@/pos/cola/dependencias.ts'
import { drenarCola, type ResumenDrenado } from '@/pos/cola/drenarCola.ts'
import type { EmisorCola } from '@/pos/cola/emisor.ts'
import { type LlamadorRpc, llamarComo } from '@/pos/cola/llamarComo.ts'
import { noSeGuardo } from '@/pos/cola/noSeGuardo.ts'
import type { OperacionCola, PayloadsCola, TipoOperacion } from '@/pos/cola/OperacionCola.ts'
import { paraReintentar } from '@/pos/cola/paraReintentar.ts'
import { quedoSola } from '@/pos/cola/quedoSola.ts'

const TRAS_CARGAR_MS = 500
const VOLVER_A_MIRAR_MS = 20_000

/** Sends one person's queue in one branch whenever the backend can be reached, for as long as the page lives. */
export class GestorSincronizacion {
  readonly userId: string
  readonly branchId: string
  readonly cola: ColaOperaciones
  corriendo: Promise<void> | null = null
  temporizador: ReturnType<typeof setTimeout> | null = null
  readonly alSincronizar = new Set<() => void>()
  readonly quitarConexion: () => void
  readonly #rpc: LlamadorRpc
  readonly #emisor: EmisorCola

  constructor(userId: string, branchId: string, reloj: () => number = Date.now) {
    this.userId = userId
    this.branchId = branchId
    this.cola = new ColaOperaciones(almacenLocal(), `cola:${userId}:${branchId}`, reloj)
    this.#rpc = llamarComo(userId)
    this.#emisor = {
      ...crearEmisorCola(branchId, this.#rpc),
      alFallarRed: marcarSinConexion,
      alTenerExito: marcarEnLinea,
    }
    void pedirAlmacenPersistente()
    this.cola
      .cargar()
      .then(() => this.retomar())
      .then(
        () => this.programar(TRAS_CARGAR_MS),
        () => {},
      )
    // Another tab may end while it is sending, and nothing else would wake this one.
    this.cola.suscribir(() => {
      if (!this.temporizador && !this.corriendo && this.cola.ops.some(esDirecta)) {
        this.programar(VOLVER_A_MIRAR_MS)
      }
    })
    this.quitarConexion = alVolverLaRed(() => {
      this.programar(0)
      this.#registrarDeOtros()
    })
    this.#registrarDeOtros()
  }

  get conteos(): ConteosCola {
    return contarCola(this.cola.ops)
  }

  /** Calls back after each run that sent something or had something refused. */
  suscribirSincronizado(oyente: () => void): () => void {
    this.alSincronizar.add(oyente)
    return () => this.alSincronizar.delete(oyente)
  }

  /** Stores the operation and sends it as soon as it can be. What fails here was not stored. */
  async encolar<Tipo extends TipoOperacion>(
    tipo: Tipo,
    payload: PayloadsCola[Tipo],
    origen?: OrigenOperacion,
  ): Promise<OperacionCola<Tipo>> {
    const op = await this.cola.encolar({ tipo, payload } as OperacionNueva, origen).catch(noSeGuardo)
    this.programar(0)
    return op as OperacionCola<Tipo>
  }

  programar(esperaMs: number): void {
    if (this.temporizador) clearTimeout(this.temporizador)
    this.temporizador = setTimeout(
      () => {
        this.temporizador = null
        this.sincronizar().catch((causa) => console.error('[cola] no se pudo sincronizar', causa))
      },
      Math.max(0, esperaMs),
    )
  }

  /** Whoever asks during a run gets that run. */
  sincronizar(): Promise<void> {
    this.corriendo ??= this.correr().finally(() => {
      this.corriendo = null
    })
    return this.corriendo
  }

  /** Takes over what pages were sending when they ended. */
  async retomar(): Promise<void> {
    for (const op of this.cola.ops.filter(esDirecta)) {
      if (await quedoSola(op, this.cola.reloj())) await this.cola.retomar(op.op_id)
    }
  }

  async correr(): Promise<void> {
    await this.cola.releer()
    await this.retomar()
    const queda = () => this.cola.ops.some((op) => porEnviar(op) || esDirecta(op))
    if (!queda() && !this.cola.ops.some(porRegistrar)) return this.cola.limpiar()
    if (!leerConexion().enLinea || leerSesionGuardada()?.user.id !== this.userId) {
      return this.programar(VOLVER_A_MIRAR_MS)
    }
    const resumen = await this.#drenarSiEstaLibre()
    if (resumen && resumen.enviadas + resumen.rechazadas > 0) this.#avisar()
    if (resumen?.proximoIntento) this.programar(resumen.proximoIntento - this.cola.reloj())
    else if (queda()) this.programar(VOLVER_A_MIRAR_MS)
  }

  /** Sends an operation again, with another PIN where one was refused. */
  async reintentar(opId: string, pin?: string): Promise<void> {
    const op = this.cola.ops.find(({ op_id }) => op_id === opId)
    if (!op) return
    const sesion = await leerSesionCaja(this.userId, this.branchId)
    const nueva = paraReintentar(op, sesion?.id)
    if (pin) {
      // The voids that wait behind it were mostly captured with the same wrong one.
      for (const otra of this.cadena(opId).filter(({ tipo }) => tipo === 'cancelar_item')) {
        await this.cola.actualizar(otra.op_id, { payload: await conPin(otra, pin, this.branchId) })
      }
    }
    await this.cola.actualizar(opId, {
      tipo: nueva.tipo,
      estado: 'pendiente',
      error: null,
      intentos: 0,
      siguiente_intento: 0,
      espera_larga: false,
      payload: pin ? await conPin(nueva, pin, this.branchId) : nueva.payload,
    })
    this.programar(0)
  }

  /** The operation and all that waits for it, in the order of capture. */
  cadena(opId: string): OperacionCola[] {
    const ids = cadenaDependientes(this.cola.ops, opId)
    return this.cola.ops.filter(({ op_id }) => ids.has(op_id))
  }

  /** Removes the operation and all that waits for it; none of them is ever sent. */
  async descartar(opId: string): Promise<void> {
    const op = this.cola.ops.find(({ op_id }) => op_id === opId)
    // A refusal is put on the managers' record first, which is then all that tells of it.
    if (op && porRegistrar(op)) await this.#conflictoDe(op)
    await this.cola.quitar(cadenaDependientes(this.cola.ops, opId))
  }

  /**
   * Hands the operation and all that waits for it to the branch's managers; nothing of it is sent any more. Money may be
   * among them, so nothing leaves the queue before every one of them is on record.
   */
  async registrarDiferencia(opId: string, nota?: string): Promise<{ resuelto: boolean }> {
    const cadena = this.cadena(opId)
    if (!cadena.some(({ op_id }) => op_id === opId)) return { resuelto: false }
    const conflictos: string[] = []
    for (const op of cadena) conflictos.push(await this.#conflictoDe(op))

    const p_nota = nota || 'Registrado como diferencia en Caja'
    let resuelto = true
    for (const p_id of conflictos) {
      const { error } = await this.#rpc('resolver_conflicto_sync', { p_id, p_nota })
      if (error) resuelto = false
    }
    // The managers know, and the next cashier does not: without its charge the account would look unpaid.
    for (const { op_id } of cadena.filter(({ tipo }) => tipo === 'cobrar')) {
      await this.cola.actualizar(op_id, { estado: 'diferencia', hecho_en: this.cola.reloj() })
    }
    await this.cola.quitar(cadena.flatMap(({ op_id, tipo }) => (tipo === 'cobrar' ? [] : op_id)))
    return { resuelto }
  }

  /**
   * Tells the managers also of what waits for something refused. For a branch in which the person works no more: nobody settles
   * it at the till, and the cash of a charge would be in no sale and no note.
   */
  async entregarDetenidas(): Promise<void> {
    await this.sincronizar()
    const todas = porId(this.cola.ops)
    for (const op of this.cola.ops) {
      if (porEnviar(op) && estaBloqueada(op, todas)) await this.#conflictoDe(op)
    }
  }

  /** Forgets refused charges whose account was charged after all, and tells the managers who have read of them. */
  async olvidarCobros(opIds: readonly string[], p_nota: string): Promise<void> {
    const conflictos = this.cola.ops.flatMap(({ op_id, conflicto_id }) =>
      conflicto_id && opIds.includes(op_id) ? conflicto_id : [],
    )
    await this.cola.quitar(opIds)
    // Without network the managers find the money by the account itself.
    await Promise.all(conflictos.map((p_id) => this.#rpc('resolver_conflicto_sync', { p_id, p_nota })))
  }

  cerrar(): void {
    if (this.temporizador) clearTimeout(this.temporizador)
    this.quitarConexion()
    this.cola.cerrar()
  }

  #registrarDeOtros(): void {
    if (!leerConexion().enLinea || leerSesionGuardada()?.user.id !== this.userId) return
    // If it fails now, it is tried again when the network comes back, or by the next page.
    registrarDeOtros(this, this.#emisor, this.cola.reloj()).catch(() => {})
  }

  async #conflictoDe(op: OperacionCola): Promise<string> {
    if (op.conflicto_id) return op.conflicto_id
    const motivo =
      op.error ?? (op.estado === 'rechazado' ? 'Rechazado' : 'Detenida: depende de algo por resolver')
    const conflicto_id = await this.#emisor.registrarConflicto(op, motivo).catch(() => null)
    if (!conflicto_id) throw new Error('No se pudo avisar al encargado: todo sigue en la cola')
    await this.cola.actualizar(op.op_id, { conflicto_id, conflicto_pendiente: false })
    return conflicto_id
  }

  /** Null when another tab is sending this queue. */
  async #drenarSiEstaLibre(): Promise<ResumenDrenado | null> {
    const drenar = () => drenarCola(this.cola, this.#emisor)
    // Browsers have no locks over plain http. Sent by two tabs, an operation still counts once.
    if (!navigator.locks) return drenar()
    return navigator.locks.request(`tavrix-${this.cola.llave}`, { ifAvailable: true }, (candado) =>
      candado ? drenar() : null,
    )
  }

  #avisar(): void {
    for (const oyente of this.alSincronizar) {
      try {
        oyente()
      } catch (causa) {
        console.error('[cola] falló un oyente', causa)
      }
    }
  }
}

const esDirecta = ({ estado }: OperacionCola) => estado === 'directo'

async function conPin(op: OperacionNueva, pin: string, branch_id: string): Promise<OperacionCola['payload']> {
  switch (op.tipo) {
    case 'cancelar_item':
      return { ...op.payload, pin: await protegerPin(pin) }
    case 'crear_pedido':
    case 'agregar_ronda':
      return { ...op.payload, pin_descuento: await protegerPin(pin) }
    case 'cobrar':
      // A charge that was captured without a PIN does not name the branch, by which the PIN is checked.
      return { ...op.payload, pin_descuento: await protegerPin(pin), branch_id }
    default:
      return op.payload
  }
}
