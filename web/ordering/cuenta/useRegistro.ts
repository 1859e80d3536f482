import { useEffect, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { esTelefono, siEsDeFuera, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { CLAVE_MINIMA } from '@/ordering/cuenta/CampoClave.tsx'
import { useEspera } from '@/ordering/cuenta/useEspera.ts'
import { useRegreso } from '@/ordering/cuenta/useRegreso.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { crearCuenta } from '@/site/cliente/crearCuenta.ts'
import { pedirVerificacion } from '@/site/cliente/verificarTelefono.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

const SIN_DATOS = { nombre: '', telefono: '', correo: '', clave: '', aceptaPromos: false }
const ESPERA_POR_OMISION = 60
/** One failure takes the place of the last. */
const SOBRE = 'cuenta'

/** Makes a customer's account: what he types, then the code that proves his number where the restaurant asks for one. */
export function useRegistro() {
  const navegar = useNavigate()
  const { conRegreso } = useRegreso()
  const [datos, setDatos] = useState(SIN_DATOS)
  const [paso, setPaso] = useState<'datos' | 'codigo'>('datos')
  const [codigo, setCodigo] = useState('')
  const [espera, esperar] = useEspera()
  const [conSms, setConSms] = useState(true)
  /** A code is good for one proof, and the account may be refused after it. */
  const probado = useRef<{ readonly de: string; readonly prueba: string } | null>(null)
  useEffect(() => {
    void pedirVerificacion({ accion: 'estado' }).then(({ activo }) => setConSms(activo !== false))
  }, [])
  const telefono = telefonoDiezDigitos(datos.telefono)

  /** Null where the restaurant cannot send codes any more: its account was refused this very moment. */
  async function mandarCodigo(): Promise<boolean | null> {
    if (!esTelefono(telefono)) {
      avisar.error('Revisa tu teléfono', {
        descripcion: `Escribe tu WhatsApp a ${largoTelefono()} dígitos.${siEsDeFuera(datos.telefono)}`,
        sobre: SOBRE,
      })
      return false
    }
    const respuesta = await pedirVerificacion({ accion: 'enviar', telefono })
    if (respuesta.ok) {
      esperar(respuesta.espera || ESPERA_POR_OMISION)
      return true
    }
    if (respuesta.activo === false) {
      setConSms(false)
      return null
    }
    if (respuesta.espera) esperar(respuesta.espera)
    avisar.error('No se pudo mandar el código', {
      descripcion: respuesta.error || 'Inténtalo de nuevo.',
      sobre: SOBRE,
    })
    return false
  }

  async function probarCodigo(): Promise<string> {
    const de = `${telefono} ${codigo}`
    if (probado.current?.de !== de) {
      const { ok, token, error } = await pedirVerificacion({ accion: 'verificar', telefono, codigo })
      if (!ok || !token) throw new Error(error || 'Código incorrecto.')
      probado.current = { de, prueba: token }
    }
    return probado.current.prueba
  }

  async function registrar(conCodigo: boolean): Promise<void> {
    const correo = datos.correo.trim()
    const pruebaDelTelefono = conCodigo ? await probarCodigo() : undefined
    const cuenta = await crearCuenta({
      ...datos,
      nombre: datos.nombre.trim(),
      correo,
      telefono,
      pruebaDelTelefono,
    })
    const aEntrar = () => navegar(conRegreso('/entrar'), { replace: true, state: { correo } })
    if (cuenta === 'existe') {
      avisar.nota('Ese correo ya tiene cuenta', {
        descripcion: 'Inicia sesión con tu correo y contraseña.',
        duracionMs: 8_000,
      })
      return aEntrar()
    }
    rastrearEvento('CompleteRegistration')
    if (cuenta === 'porConfirmar') {
      avisar.nota('Revisa tu correo 📧', {
        descripcion: 'Te escribimos cómo entrar a tu cuenta. Ábrelo para empezar a ordenar.',
        duracionMs: 12_000,
      })
      return aEntrar()
    }
    avisar.exito('¡Cuenta creada! 🎉', { descripcion: 'Ya puedes ordenar.' })
  }

  const [ocupado, ocupar] = useTarea(async (tarea: () => Promise<unknown>): Promise<void> => {
    try {
      await tarea()
    } catch (causa) {
      avisar.error('No se pudo crear la cuenta', {
        descripcion: mensajeDeError(causa, 'Inténtalo de nuevo.'),
        sobre: SOBRE,
      })
    }
  })

  async function avanzar(): Promise<void> {
    if (!conSms || paso === 'codigo') return registrar(conSms)
    if (datos.clave.length < CLAVE_MINIMA) {
      throw new Error('La contraseña debe tener al menos 6 caracteres.')
    }
    const mandado = await mandarCodigo()
    if (mandado === null) return registrar(false)
    if (!mandado) return
    setCodigo('')
    setPaso('codigo')
  }

  return {
    datos,
    cambiar: (cambios: Partial<typeof SIN_DATOS>) => setDatos((antes) => ({ ...antes, ...cambios })),
    paso: conSms ? paso : 'datos',
    conSms,
    telefono,
    codigo,
    setCodigo,
    espera,
    ocupado,
    enviar: () => ocupar(avanzar),
    reenviar: () => ocupar(mandarCodigo),
    cambiarNumero: () => setPaso('datos'),
  }
}
