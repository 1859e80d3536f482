import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { SOBRE_EL_PEDIDO } from '@/ordering/checkout/pedidoEnCamino.ts'
import { ahorroAlRegistrarse } from '@/ordering/checkout/totalesDelPedido.ts'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import type { useRealizarPedido } from '@/ordering/checkout/useRealizarPedido.ts'
import { primerError } from '@/ordering/checkout/validarCheckout.ts'
import type { LugarDeEntrega } from '@/ordering/entrega/useDireccionDeEntrega.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { crearCuenta } from '@/site/cliente/crearCuenta.ts'
import { pedirVerificacion } from '@/site/cliente/verificarTelefono.ts'
import { avisar } from '@/ui/avisos.tsx'

const CORREO = /^\S+@\S+\.\S+$/
const CLAVE_MINIMA = 6
const ESPERA_POR_OMISION = 60

const SIN_DATOS = { quiere: false, correo: '', clave: '', codigo: '', aceptaPromos: false }

export type RegistroAlPedir = ReturnType<typeof useRegistroAlPedir>

/** The offer to make an account with this order, for less; and making both at once. */
export function useRegistroAlPedir(
  formulario: FormularioCheckout,
  realizarPedido: ReturnType<typeof useRealizarPedido>['realizarPedido'],
) {
  const esInvitado = formulario.quien === 'invitado'
  const cache = useQueryClient()
  const claveDeOferta = ['oferta-de-registro', idEmpresaActual()]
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
  const [espera, setEspera] = useState(0)
  const [ocupado, setOcupado] = useState(false)
  /** A code is good for one proof, and the address may have to be corrected after it. */
  const probado = useRef<{ readonly de: string; readonly prueba: string } | null>(null)
  useEffect(() => {
    if (espera <= 0) return
    const reloj = setTimeout(() => setEspera(espera - 1), 1_000)
    return () => clearTimeout(reloj)
  }, [espera])

  const registrando = esInvitado && cupon !== null && datos.quiere
  const total = redondearCentavos(formulario.totales.total - (registrando ? ahorro : 0))
  const telefono = telefonoDiezDigitos(formulario.borrador.telefono)

  /** False where the restaurant cannot send codes any more: its account was refused this very moment. */
  async function mandarCodigo(): Promise<boolean> {
    const respuesta = await pedirVerificacion({ accion: 'enviar', telefono })
    if (respuesta.activo === false) {
      cache.setQueryData(claveDeOferta, { ...oferta, activo: false })
      return false
    }
    if (respuesta.espera) setEspera(respuesta.espera)
    if (!respuesta.ok) throw new Error(respuesta.error || 'No se pudo mandar el código')
    if (!respuesta.espera) setEspera(ESPERA_POR_OMISION)
    setEnviado(true)
    avisar.exito(`Te mandamos un código por SMS al ${telefono}`)
    return true
  }

  async function probarCodigo(): Promise<string> {
    const de = `${telefono} ${datos.codigo}`
    if (probado.current?.de !== de) {
      const { ok, token, error } = await pedirVerificacion({
        accion: 'verificar',
        telefono,
        codigo: datos.codigo,
      })
      if (!ok || !token) throw new Error(error || 'Código incorrecto')
      probado.current = { de, prueba: token }
    }
    return probado.current.prueba
  }

  async function registrar(conCodigo: boolean): Promise<void> {
    const cuenta = await crearCuenta({
      correo: datos.correo.trim(),
      clave: datos.clave,
      nombre: formulario.borrador.nombre.trim(),
      telefono,
      aceptaPromos: datos.aceptaPromos,
      pruebaDelTelefono: conCodigo ? await probarCodigo() : undefined,
    })
    // Kept also for later: for whoever has to open his mail first, and where a promotion takes more off this order.
    if (cupon && cuenta !== 'existe') formulario.aplicarCupon(cupon.codigo)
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
    const falta = primerError(formulario.validar(punto)) ?? faltaEnLaCuenta(datos)
    if (falta) {
      formulario.mostrarErrores()
      return avisar.error(falta, { sobre: SOBRE_EL_PEDIDO })
    }
    setOcupado(true)
    try {
      const porMandar = conSms && !enviado
      if (porMandar && (await mandarCodigo())) return
      await registrar(conSms && !porMandar)
    } catch (causa) {
      return avisar.error(mensajeDeError(causa, 'No se pudo crear la cuenta'), { sobre: SOBRE_EL_PEDIDO })
    } finally {
      setOcupado(false)
    }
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
    espera,
    ocupado,
    reenviar() {
      setEnviado(false)
      setDatos((antes) => ({ ...antes, codigo: '' }))
    },
    crearCuentaYPedir,
  }
}

function faltaEnLaCuenta({ correo, clave }: typeof SIN_DATOS): string | null {
  if (!CORREO.test(correo.trim())) return 'Escribe un correo válido para tu cuenta'
  return clave.length < CLAVE_MINIMA ? 'La contraseña debe tener al menos 6 caracteres' : null
}
