import { leerConexion } from '@/core/conexion/conexion.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { anularRenglon } from '@/pos/cancelacion/anularRenglon.ts'
import { revisarPin } from '@/pos/cancelacion/pinDeEncargado.ts'
import { cobrarCuenta, vaALaCola } from '@/pos/cobro/cobrarCuenta.ts'
import { armarPagos, nuevaClave } from '@/pos/cobro/cobroCaja.ts'
import type { DescuentoAplicado } from '@/pos/cobro/DescuentoAplicado.ts'
import { descuentoTrasAnular } from '@/pos/cobro/descuentoTrasAnular.ts'
import { porEnviar, porRegistrar } from '@/pos/cola/consultasCola.ts'
import { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { type Linea, Pagina } from '@/pos/cola/pruebas/Pagina.ts'
import { CargadorCuentas } from '@/pos/cuentas/CargadorCuentas.ts'
import type { CuentaAbierta, PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'
import { enviarPedido } from '@/pos/offline/enviarPedido.ts'
import { abrirCaja } from '@/pos/sesion/abrirCaja.ts'
import { registrarRetiro } from '@/pos/sesion/registrarRetiro.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { enviarTicket } from '@/pos/ticket/enviarTicket.ts'
import type { LineaTicket } from '@/pos/ticket/LineaTicket.ts'
import { conContenido, ticketVacio } from '@/pos/ticket/Ticket.ts'
import { totalesTicket } from '@/pos/ticket/totalesTicket.ts'

export interface Local {
  readonly userId: string
  readonly branchId: string
  readonly mesas: readonly { readonly id: string; readonly numero: number }[]
  readonly menu: readonly { readonly id: string; readonly name: string; readonly price: number }[]
  readonly envio: number
  readonly pin: string
  /** The session runs out, as it does in an outage that lasts. */
  vencerSesion(): void
  /** The ten minutes are over for which the backend takes no PINs after too many wrong ones. */
  olvidarIntentos(): Promise<unknown>
}

/** What people at the till did, by their own reckoning. The backend has to come to the same. */
export interface Cuaderno {
  readonly fondo: number
  readonly ventas: Record<string, Venta>
  /** Money collected, by method. */
  readonly cobrado: Record<string, number>
  readonly retiros: Record<string, number>
}

interface Venta {
  estado: 'abierta' | 'pagada' | 'cancelada'
  readonly platillos: Record<string, number>
  anulados: number
  readonly envio: number
  /** What the dishes come to, before the discount. */
  total: number
  descuento: number
}

interface Pestana {
  readonly pagina: Pagina
  readonly gestor: GestorSincronizacion
  readonly cargador: CargadorCuentas
}

const PIN_EQUIVOCADO = '000000'

/** A cashier's day on a bad line. What is done, and when the network goes, is up to `azar`. */
export class Jornada {
  readonly cuaderno: Cuaderno = { fondo: 500, ventas: {}, cobrado: {}, retiros: {} }
  /** What happened, for whoever has to find out why it went wrong. */
  readonly bitacora: string[] = []
  readonly #local: Local
  readonly #azar: () => number
  readonly #linea: Linea
  readonly #pestanas: Pestana[] = []
  #sesion: SesionCaja | null = null
  /** What the cashier will have done even if the page ends now. */
  #porAnotar: (() => void) | null = null
  /** Waits pass as fast as the test likes. */
  #adelanto = 0

  constructor(local: Local, azar: () => number) {
    this.#local = local
    this.#azar = azar
    this.#linea = { cortada: false, creeEnLinea: true, fallas: 0, azar, segura: azar() < 0.8, rezagadas: [] }
  }

  async vivir(pasos: number): Promise<void> {
    this.#abrirPestana()
    await this.#cambiarLinea()
    await this.#hacer((pestana) => this.#abrirCaja(pestana))
    for (let paso = 0; paso < pasos; paso++) {
      await this.#pasarAlgo()
      const accion = this.#elegir([
        this.#vender,
        this.#vender,
        this.#agregarRonda,
        this.#anular,
        this.#cobrar,
        this.#cobrar,
        this.#retirar,
      ])
      const envio = this.#azar() < 0.4 && this.#enviarDeFondo()
      await this.#hacer((pestana) => accion.call(this, pestana))
      await envio
    }
    await this.#terminar()
  }

  // ---------------------------------------------------------------------------------------- what the cashier does

  async #abrirCaja({ gestor }: Pestana): Promise<void> {
    const sinInternet = !leerConexion().enLinea
    const { fondo } = this.cuaderno
    const { sesion } = await abrirCaja({ fondo, sinInternet, gestor })
    this.#sesion = sesion
  }

  /** The session as the screen knows it: its own until the queue has given it to the backend. */
  #leerSesion({ cola: { ops, mapa } }: GestorSincronizacion): SesionCaja {
    if (!this.#sesion) throw new Error('no session is open')
    const porAbrir = ops.some(({ tipo, estado }) => tipo === 'abrir_caja' && estado !== 'hecho')
    const { local: _, ...sesion } = this.#sesion
    return porAbrir ? this.#sesion : { ...sesion, id: mapa[sesion.id] ?? sesion.id }
  }

  async #vender({ gestor }: Pestana): Promise<void> {
    const { branchId, mesas, envio } = this.#local
    const notas = `venta ${Object.keys(this.cuaderno.ventas).length + 1}`
    const modo = this.#elegir(['comedor', 'para_llevar', 'delivery'] as const)
    const lineas = this.#elegirPlatillos()
    const elegido = await this.#acordarDescuento()
    const enviar = (descuento: DescuentoAplicado | null) => {
      const cliente = modo === 'delivery' ? CLIENTE : null
      const contenido = { lineas, notas, mesa: this.#elegir(mesas), descuento, cliente }
      return enviarTicket(conContenido(ticketVacio(modo), contenido), 2, { branchId, gestor, usuario: null })
    }
    // The network may be back by now, and nobody has looked at the PIN yet.
    if (this.#azar() < 0.3) this.#linea.creeEnLinea = !this.#linea.cortada
    const { subtotal, descuento } = totalesTicket(lineas, elegido)
    const venta: Venta = {
      estado: 'abierta',
      platillos: {},
      anulados: 0,
      envio: modo === 'delivery' ? envio : 0,
      total: redondearCentavos(subtotal + (modo === 'delivery' ? envio : 0)),
      descuento,
    }
    const resultado = await this.#aunqueMuera(
      async () => {
        const primero = await enviar(elegido)
        return elegido && primero.tipo === 'rechazado' && primero.mensaje === 'PIN incorrecto'
          ? enviar({ ...elegido, pin: this.#local.pin })
          : primero
      },
      () => {
        this.cuaderno.ventas[notas] = venta
        for (const { name, quantity } of lineas) sumar(venta.platillos, name, quantity)
      },
    )
    if (resultado.tipo === 'rechazado') throw new Error(`${notas} was refused: ${resultado.mensaje}`)
    this.#anotar(`${notas}: ${modo}, ${venta.total} − ${descuento}`, resultado.tipo === 'guardado')
    if (resultado.porPagar !== redondearCentavos(venta.total - descuento)) {
      throw new Error(`${notas} was announced with ${resultado.porPagar}`)
    }
  }

  /** Adds a round as the tables screen does. */
  async #agregarRonda(pestana: Pestana): Promise<void> {
    const { gestor } = pestana
    const pedido = this.#elegir((await this.#leerCuentas(pestana)).flatMap(({ orders }) => orders))
    if (!pedido) return
    const lineas = this.#elegirPlatillos()
    const ronda = {
      tipo: 'mesa',
      items: lineas.map((linea) => ({ ...linea, nombre: linea.name })),
      clave: nuevaClave('mesa'),
      orderIdDestino: pedido.id,
    } as const
    const venta = this.#ventaDe(pedido)
    const { tipo } = await this.#aunqueMuera(
      () => enviarPedido(ronda, { branchId: this.#local.branchId, gestor, usuario: null }),
      () => {
        venta.total = redondearCentavos(venta.total + totalesTicket(lineas, null).subtotal)
        for (const { name, quantity } of lineas) sumar(venta.platillos, name, quantity)
      },
    )
    this.#anotar(`ronda de ${pedido.notes}`, tipo === 'guardado')
  }

  async #anular(pestana: Pestana): Promise<void> {
    const cuenta = this.#elegir(await this.#leerCuentas(pestana))
    if (!cuenta) return
    const pedido = this.#elegir(cuenta.orders)
    const renglon = this.#elegir(pedido.order_items)
    const cantidad = 1 + Math.floor(this.#azar() * renglon.quantity)
    const { gestor } = pestana
    const venta = this.#ventaDe(pedido)
    // Refused and brought again, a void comes after the rounds that followed it; what is left of a discount then
    // depends on which came first.
    const pinEscrito = venta.descuento > 0 ? this.#local.pin : this.#escribirPin()
    const pin = await this.#pedirPin(!leerConexion().enLinea, pinEscrito)
    if (!pin) return
    const datos = { cuenta, renglon, motivo: 'Se cayó', cantidad, gestor }
    const { enCola } = await this.#aunqueMuera(
      () =>
        // The network may have come back in between: then a wrong PIN is told at once, and typed again.
        anularRenglon({ ...datos, pin }).catch((causa) => {
          if (!palabrasDelError(causa, '').includes('PIN incorrecto')) throw causa
          return anularRenglon({ ...datos, pin: this.#local.pin })
        }),
      () => {
        sumar(venta.platillos, renglon.product_name, -cantidad)
        venta.anulados += cantidad
        const { total: antes, envio: delivery_fee, descuento: discount_amount } = venta
        venta.total = redondearCentavos(antes - renglon.unit_price * cantidad)
        const rebajado = { total: antes, delivery_fee, discount_amount, club_usado: 0 }
        venta.descuento = descuentoTrasAnular(rebajado, venta.total).discount_amount
        if (Object.keys(venta.platillos).length === 0) venta.estado = 'cancelada'
      },
    )
    this.#anotar(`${cantidad} ${renglon.product_name} menos en ${pedido.notes}`, enCola)
  }

  async #cobrar(pestana: Pestana): Promise<void> {
    const cuenta = this.#elegir(await this.#leerCuentas(pestana))
    if (!cuenta) return
    const { gestor } = pestana
    const sesion = this.#leerSesion(gestor)
    const cortesia =
      cuenta.orders.length === 1 && this.#azar() < 0.15
        ? await this.#conPermiso(
            { type: 'courtesy', value: 100, reason: 'Cumpleaños' },
            vaALaCola(cuenta, sesion, gestor.cola),
          )
        : null
    const tips = this.#azar() < 0.3 ? 12.5 : 0
    const discountAmount = cortesia ? cuenta.totalAmount : cuenta.promoDiscount
    const debido = redondearCentavos(cuenta.totalAmount - discountAmount + tips)
    const enEfectivo = redondearCentavos(debido / 3)
    const partes = [
      { metodo: 'efectivo', monto: enEfectivo },
      { metodo: 'transferencia', monto: redondearCentavos(debido - enEfectivo) },
    ] as const
    const method = enEfectivo > 0 ? this.#elegir(['efectivo', 'tarjeta', 'mixto'] as const) : 'efectivo'
    const clave = nuevaClave('cobro')
    const cobrar = (discountPin?: string) =>
      cobrarCuenta({
        cuenta,
        detalles: {
          method,
          partes,
          tips,
          discountAmount,
          discountType: cortesia?.type ?? null,
          discountReason: cortesia?.reason ?? cuenta.promoDiscountReason,
          discountPin,
        },
        sesion,
        clave,
        gestor,
        branchId: this.#local.branchId,
      })
    const resultado = await this.#aunqueMuera(
      async () => {
        const primero = await cobrar(cortesia?.pin)
        return primero.tipo === 'fallido' && primero.mensaje === 'PIN incorrecto'
          ? cobrar(this.#local.pin)
          : primero
      },
      () => {
        for (const pedido of cuenta.orders) {
          const venta = this.#ventaDe(pedido)
          venta.estado = 'pagada'
          if (cortesia) venta.descuento = venta.total
        }
        for (const { metodo, monto } of armarPagos(method, debido, partes)) {
          sumar(this.cuaderno.cobrado, metodo, monto)
        }
      },
    )
    const cuales = cuenta.orders.map(({ notes }) => notes).join(' + ')
    if (resultado.tipo !== 'cobrado' && resultado.tipo !== 'guardado') {
      throw new Error(`${cuales} could not be charged: ${JSON.stringify(resultado)}`)
    }
    this.#anotar(`cobro de ${cuales}: ${debido}`, resultado.tipo === 'guardado')
  }

  async #retirar({ gestor }: Pestana): Promise<void> {
    const sesion = this.#leerSesion(gestor)
    const porCola = !leerConexion().enLinea || Boolean(sesion.local)
    const monto = 10 + Math.floor(this.#azar() * 90)
    const motivo = `retiro ${Object.keys(this.cuaderno.retiros).length + 1}`
    const registrado = await this.#aunqueMuera(
      () => registrarRetiro({ sesion, monto, motivo, porCola, gestor }),
      () => {
        this.cuaderno.retiros[motivo] = monto
      },
    )
    this.#anotar(`${motivo}: ${monto}`, !registrado)
  }

  /**
   * What counts once it has begun: its page may end meanwhile, and another one has to bring it to its end. Where browsers
   * have no locks it would do so half a minute later, for which no day here has the time.
   */
  async #aunqueMuera<Resultado>(hacer: () => Promise<Resultado>, anotar: () => void): Promise<Resultado> {
    const { pagina } = this.#pestana
    pagina.puedeCerrarse = this.#linea.segura
    this.#porAnotar = anotar
    const resultado = await hacer()
    pagina.puedeCerrarse = false
    this.#porAnotar = null
    anotar()
    return resultado
  }

  /**
   * The accounts as the screen shows them: freshly read or not, with the queue laid over them they are what the cashier
   * knows. Only what was refused is missing until somebody has looked into it.
   */
  async #leerCuentas({ cargador, gestor }: Pestana): Promise<readonly CuentaAbierta[]> {
    const cuentas = await (this.#azar() < 0.5 ? cargador.cargar() : cargador.recalcular())
    if (gestor.cola.ops.some(({ estado }) => estado === 'rechazado')) return []
    const vistas = cuentas
      .flatMap(({ orders }) => orders)
      .map(({ notes, total, discount_amount }) => `${notes}: ${total} − ${discount_amount}`)
    const abiertas = Object.entries(this.cuaderno.ventas)
      .filter(([, { estado }]) => estado === 'abierta')
      .map(([notas, { total, descuento }]) => `${notas}: ${total} − ${descuento}`)
    if (vistas.sort().join() === abiertas.sort().join()) return cuentas
    throw new Error(`the screen shows ${vistas.join()} in place of ${abiertas.join()}`)
  }

  #ventaDe({ notes }: PedidoAbierto): Venta {
    const venta = this.cuaderno.ventas[notes ?? '']
    if (!venta) throw new Error(`nobody sold ${notes}`)
    return venta
  }

  #elegirPlatillos(): LineaTicket[] {
    return this.#local.menu
      .filter(() => this.#azar() < 0.6)
      .concat(this.#elegir(this.#local.menu))
      .map(({ id, name, price }) => ({
        id: nuevoUuid(),
        product_id: id,
        name,
        unit_price: price,
        quantity: 1 + Math.floor(this.#azar() * 3),
      }))
  }

  async #acordarDescuento(): Promise<DescuentoAplicado | null> {
    const reason = 'Cliente frecuente'
    switch (this.#elegir(['ninguno', 'ninguno', 'chico', 'grande', 'cortesia'])) {
      case 'chico':
        return { type: 'percentage', value: 15, reason: '' }
      case 'grande':
        return this.#conPermiso({ type: 'percentage', value: 25, reason })
      case 'cortesia':
        return this.#conPermiso({ type: 'courtesy', value: 100, reason })
      default:
        return null
    }
  }

  async #conPermiso(
    descuento: DescuentoAplicado,
    sinInternet = !leerConexion().enLinea,
  ): Promise<DescuentoAplicado | null> {
    const pin = await this.#pedirPin(sinInternet, this.#escribirPin())
    return pin ? { ...descuento, pin } : null
  }

  /** A manager's PIN is tried at once where there is network, and else when the work arrives. */
  async #pedirPin(sinInternet: boolean, escrito: string): Promise<string | null> {
    if (sinInternet) return escrito
    const { pin, branchId } = this.#local
    return (await revisarPin(pin, branchId)) ? null : pin
  }

  #escribirPin(): string {
    return this.#azar() < 0.2 ? PIN_EQUIVOCADO : this.#local.pin
  }

  // ---------------------------------------------------------------------------------------- what happens to the till

  async #pasarAlgo(): Promise<void> {
    const pestana = this.#pestana
    switch (
      this.#elegir(['nada', 'nada', 'línea', 'línea', 'enviar', 'recargar', 'abrir', 'cambiar', 'cerrar'])
    ) {
      case 'línea':
        return this.#cambiarLinea()
      case 'enviar':
        return this.#sincronizar()
      case 'recargar':
        return this.#reemplazar(pestana)
      case 'abrir':
        if (this.#pestanas.length < 3) this.#abrirPestana()
        return
      case 'cambiar':
        this.#pestanas.push(...this.#pestanas.splice(0, 1))
        return
      case 'cerrar':
        if (this.#pestanas.length > 1) this.#quitar(pestana)
    }
  }

  async #cambiarLinea(): Promise<void> {
    const linea = this.#linea
    const estado = this.#elegir(['buena', 'mala', 'pésima', 'cortada', 'cortada'] as const)
    linea.cortada = estado === 'cortada'
    if (linea.cortada && this.#azar() < 0.2) this.#local.vencerSesion()
    linea.fallas = { buena: 0, mala: 0.15, pésima: 0.5, cortada: 0 }[estado]
    // The pages hear of it sooner or later.
    if (this.#azar() < 0.7) linea.creeEnLinea = !linea.cortada
    this.#anotar(`línea ${estado}`)
    if (linea.creeEnLinea) await this.#sincronizar()
  }

  /** All tabs try at once, as they do when the network comes back. */
  async #sincronizar(): Promise<void> {
    await Promise.all(
      this.#pestanas.map(async (pestana) => {
        const { pagina, gestor, cargador } = pestana
        pagina.puedeCerrarse = true
        const fin = await pagina.correr(async () => {
          await gestor.sincronizar()
          if (pestana === this.#pestana) await cargador.cargar()
        })
        pagina.puedeCerrarse = false
        if (fin === 'cerrada') this.#reemplazar(pestana)
      }),
    )
    await this.#hacer((pestana) => this.#resolverRechazos(pestana))
  }

  /** Nothing may be refused but a wrong PIN, which a manager then types again. */
  async #resolverRechazos({ gestor }: Pestana): Promise<void> {
    for (const { op_id, tipo, estado, error } of gestor.cola.ops) {
      if (estado !== 'rechazado') continue
      if (!error?.includes('PIN incorrecto')) throw new Error(`${tipo} was refused: ${error}`)
      this.#anotar(`${tipo}: ${error}`)
      await gestor.reintentar(op_id, this.#local.pin)
    }
  }

  async #terminar(): Promise<void> {
    this.#anotar('vuelve la red')
    this.#linea.cortada = false
    for (let vuelta = 0; vuelta < 40; vuelta++) {
      this.#linea.creeEnLinea = true
      this.#linea.fallas = vuelta < 5 ? 0.3 : 0
      // Longer than any wait of the queue.
      this.#adelanto += 11 * 60_000
      await this.#local.olvidarIntentos()
      await this.#sincronizar()
      if (!this.#quedan().length) break
    }
    await Promise.all(this.#linea.rezagadas)
    if (this.#quedan().length) throw new Error(`still queued: ${JSON.stringify(this.#quedan())}`)
    for (const pestana of [...this.#pestanas]) this.#quitar(pestana)
  }

  #quedan(): OperacionCola[] {
    return this.#pestana.gestor.cola.ops.filter((op) => porEnviar(op) || porRegistrar(op))
  }

  get #pestana(): Pestana {
    const [pestana] = this.#pestanas
    if (!pestana) throw new Error('no tab is open')
    return pestana
  }

  #abrirPestana(): void {
    const { userId, branchId } = this.#local
    const pagina = new Pagina(this.#linea)
    const gestor = pagina.dentro(
      () => new GestorSincronizacion(userId, branchId, () => Date.now() + this.#adelanto),
    )
    const cargador = new CargadorCuentas(branchId, () => gestor.cola.ops, { alCambiar() {}, alEntregar() {} })
    this.#pestanas.unshift({ pagina, gestor, cargador })
  }

  #quitar(pestana: Pestana): void {
    pestana.pagina.cerrar()
    pestana.gestor.cerrar()
    this.#pestanas.splice(this.#pestanas.indexOf(pestana), 1)
  }

  #reemplazar(pestana: Pestana): void {
    this.#anotar('recarga')
    this.#quitar(pestana)
    this.#abrirPestana()
  }

  async #hacer(accion: (pestana: Pestana) => Promise<void>): Promise<void> {
    const pestana = this.#pestana
    const fin = await pestana.pagina.correr(async () => {
      await pestana.gestor.cola.releer()
      await accion(pestana)
    })
    if (fin !== 'cerrada') return
    this.#porAnotar?.()
    this.#porAnotar = null
    this.#anotar('la página murió mientras enviaba')
    // The cashier opens it again, or goes on in another tab.
    if (this.#pestanas.length === 1 || this.#azar() < 0.5) this.#reemplazar(pestana)
    else this.#quitar(pestana)
    const { pagina, gestor } = this.#pestana
    await pagina.dentro(async () => {
      await gestor.cola.releer()
      await gestor.retomar()
    })
  }

  /** The queue is sent while the cashier works on, from whichever tab comes first. */
  async #enviarDeFondo(): Promise<void> {
    const { pagina, gestor } = this.#elegir(this.#pestanas)
    await pagina.correr(() => gestor.sincronizar())
  }

  #elegir<Opcion>(opciones: readonly Opcion[]): Opcion {
    return opciones[Math.floor(this.#azar() * opciones.length)] as Opcion
  }

  #anotar(suceso: string, enCola = false): void {
    this.bitacora.push(enCola ? `${suceso} (en la cola)` : suceso)
  }
}

const CLIENTE = {
  customerId: '',
  customerName: 'Rosa',
  customerPhone: '6641234567',
  addressId: '',
  address: 'Calle 5',
  crossStreets: null,
  addressNotes: 'Portón verde',
}

function sumar(cuenta: Record<string, number>, clave: string, cantidad: number): void {
  const total = redondearCentavos((cuenta[clave] ?? 0) + cantidad)
  if (total === 0) delete cuenta[clave]
  else cuenta[clave] = total
}
