/*
 * Offers a guest a welcome coupon for making an account, and on one press makes the account and
 * sends the order. The offer is read once into the query cache, and from it and the form's totals
 * come the saving, the total to show and whether a code by SMS is needed. With SMS the first press
 * normally ends once the code is sent, and the next one proves it, makes the account and orders.
 * The order goes out only after the account is open; anything else ends in a notice.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { SOBRE_EL_PEDIDO } from '@/ordering/checkout/pedidoEnCamino.ts'
import { ahorroAlRegistrarse } from '@/ordering/checkout/totalesDelPedido.ts'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import type { useRealizarPedido } from '@/ordering/checkout/useRealizarPedido.ts'
import { primerError } from '@/ordering/checkout/validarCheckout.ts'
import { CLAVE_MINIMA } from '@/ordering/cuenta/CampoClave.tsx'
import { useCodigoSms } from '@/ordering/cuenta/useCodigoSms.ts'
import type { LugarDeEntrega } from '@/ordering/entrega/useDireccionDeEntrega.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { crearCuenta } from '@/site/cliente/crearCuenta.ts'
import { pedirVerificacion } from '@/site/cliente/verificarTelefono.ts'
import { avisar } from '@/ui/avisos.tsx'

const CORREO = /^\S+@\S+\.\S+$/

const SIN_DATOS = { quiere: false, correo: '', clave: '', codigo: '', aceptaPromos: false }

export type RegistroAlPedir = ReturnType<typeof useRegistroAlPedir>

/** The offer to make an account with this order, for less; and making both at once. */
export function useRegistroAlPedir(
  formulario: FormularioCheckout,
  realizarPedido: ReturnType<typeof useRealizarPedido>['realizarPedido'],
) {
  const esInvitado = formulario.quien === 'invitado'
  const cache = useQueryClient()
  // The company is part of the key, so offers of two companies are not mixed. mandarCodigo writes
  // to the same key.
  const claveDeOferta = ['oferta-de-registro', idEmpresaActual()]
  // The answer never goes stale, so no automatic refetch for staleness undoes the change that
  // mandarCodigo makes to it.
  const { data: oferta } = useQuery({
    queryKey: claveDeOferta,
    queryFn: () => pedirVerificacion({ accion: 'estado' }),
    enabled: esInvitado,
    staleTime: Number.POSITIVE_INFINITY,
  })
  const bienvenida = oferta?.cupon ?? null
  const ahorro = bienvenida ? ahorroAlRegistrarse(formulario.totales, bienvenida.porcentaje) : 0
  // Of two coupons one counts, and the welcome is for the first order: beside a better one it would never take anything off.
  const cupon = ahorro > 0 || !formulario.cotizacion?.cupon?.aplicado ? bienvenida : null
  const conSms = oferta?.activo === true
  const [datos, setDatos] = useState(SIN_DATOS)
  const [enviado, setEnviado] = useState(false)
  const [ocupado, setOcupado] = useState(false)

  // The ticked box alone is not enough: without a coupon to offer, the order goes on at the normal
  // total.
  const registrando = esInvitado && cupon !== null && datos.quiere
  // With a total of 200 and a saving of 20 this is 180 while the box is ticked, and 200 otherwise.
  const total = redondearCentavos(formulario.totales.total - (registrando ? ahorro : 0))
  const telefono = telefonoDiezDigitos(formulario.borrador.telefono)
  const sms = useCodigoSms(telefono)

  async function mandarCodigo(): Promise<boolean> {
    if (!(await sms.mandar())) {
      // Turns SMS off in the cached offer, so later presses do not ask for a code either. The
      // false tells crearCuentaYPedir to go on without one in this same press.
      cache.setQueryData(claveDeOferta, { ...oferta, activo: false })
      return false
    }
    setEnviado(true)
    avisar.exito(`Te mandamos un código por SMS al ${telefono}`)
    return true
  }

  async function registrar(conCodigo: boolean): Promise<void> {
    // The code is proved while the arguments are being built, so a rejected proof stops here and
    // no account is requested.
    const cuenta = await crearCuenta({
      correo: datos.correo.trim(),
      clave: datos.clave,
      nombre: formulario.borrador.nombre.trim(),
      telefono,
      aceptaPromos: datos.aceptaPromos,
      pruebaDelTelefono: conCodigo ? await sms.probar(datos.codigo) : undefined,
    })
    // Kept also for later: for whoever has to open his mail first, and where a promotion takes more off this order.
    if (cupon && cuenta !== 'existe') formulario.aplicarCupon(cupon.codigo)
    // Only "abierta" returns normally. The other two throw, so that crearCuentaYPedir warns and
    // does not send the order.
    switch (cuenta) {
      case 'existe':
        throw new Error('Ese correo ya tiene cuenta. Inicia sesión para usar tus beneficios.')
      case 'porConfirmar':
        throw new Error(
          'Revisa tu correo: te escribimos cómo entrar a tu cuenta. Luego vuelve a ordenar, o quita la casilla y pide sin cuenta.',
        )
      case 'abierta':
        rastrearEvento('CompleteRegistration')
    }
  }

  async function crearCuentaYPedir(punto: LugarDeEntrega | null): Promise<void> {
    // What the order lacks is told before what the account lacks, and nothing is sent or created
    // while either is missing.
    const falta = primerError(formulario.validar(punto)) ?? faltaEnLaCuenta(datos)
    if (falta) {
      formulario.mostrarErrores()
      return avisar.error(falta, { sobre: SOBRE_EL_PEDIDO })
    }
    setOcupado(true)
    try {
      // Taken before sending, because it also decides the last step: with a code sent earlier
      // registrar gets true; without SMS, or where sending has just failed, it gets false.
      const porMandar = conSms && !enviado
      if (porMandar && (await mandarCodigo())) return
      await registrar(conSms && !porMandar)
    } catch (causa) {
      return avisar.error(mensajeDeError(causa, 'No se pudo crear la cuenta'), { sobre: SOBRE_EL_PEDIDO })
    } finally {
      // Released before the order starts, since useRealizarPedido keeps a busy flag of its own.
      setOcupado(false)
    }
    // This call still holds the form of the render in which it began, where the customer is a
    // guest and the new coupon is not applied. Both are therefore passed by hand. Where the
    // welcome saves nothing, undefined lets the form's own coupon count.
    await realizarPedido({ comoCliente: true, cupon: ahorro > 0 ? cupon?.codigo : undefined, punto, total })
  }

  return {
    /** Null for everybody who has an account, and where nothing is offered. */
    oferta: esInvitado ? cupon : null,
    registrando,
    ahorro: registrando ? ahorro : 0,
    ahorroPosible: ahorro,
    total,
    datos,
    cambiar: (cambios: Partial<typeof SIN_DATOS>) => setDatos((antes) => ({ ...antes, ...cambios })),
    pideCodigo: conSms && enviado,
    faltaMandarCodigo: conSms && !enviado,
    espera: sms.espera,
    ocupado,
    // Sends nothing itself: it goes back to the state before the code, and the next
    // crearCuentaYPedir sends a new one.
    reenviar() {
      setEnviado(false)
      setDatos((antes) => ({ ...antes, codigo: '' }))
    },
    crearCuentaYPedir,
  }
}

/**
 * The address is trimmed as registrar will trim it; the password is measured as typed, because it
 * is sent that way.
 */
function faltaEnLaCuenta({ correo, clave }: typeof SIN_DATOS): string | null {
  if (!CORREO.test(correo.trim())) return 'Escribe un correo válido para tu cuenta'
  return clave.length < CLAVE_MINIMA ? 'La contraseña debe tener al menos 6 caracteres' : null
}
