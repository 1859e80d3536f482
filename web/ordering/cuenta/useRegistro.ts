import { useEffect, useState } from 'react'
import { useNavigate } from 'react-router'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { esTelefono, siEsDeFuera, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { CLAVE_MINIMA } from '@/ordering/cuenta/CampoClave.tsx'
import { useCodigoSms } from '@/ordering/cuenta/useCodigoSms.ts'
import { useRegreso } from '@/ordering/cuenta/useRegreso.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'
import { crearCuenta } from '@/site/cliente/crearCuenta.ts'
import { pedirVerificacion } from '@/site/cliente/verificarTelefono.ts'
import { avisar } from '@/ui/avisos.tsx'
import { useTarea } from '@/ui/useTarea.ts'

const SIN_DATOS = { nombre: '', telefono: '', correo: '', clave: '', aceptaPromos: false }
/** One failure takes the place of the last. */
const SOBRE = 'cuenta'

/** Makes a customer's account: what he types, then the code that proves his number where the restaurant asks for one. */
export function useRegistro() {
  const navegar = useNavigate()
  const { conRegreso } = useRegreso()
  const [datos, setDatos] = useState(SIN_DATOS)
  const [paso, setPaso] = useState<'datos' | 'codigo'>('datos')
  const [codigo, setCodigo] = useState('')
  const [conSms, setConSms] = useState(true)
  useEffect(() => {
    void pedirVerificacion({ accion: 'estado' }).then(({ activo }) => setConSms(activo !== false))
  }, [])
  const telefono = telefonoDiezDigitos(datos.telefono)
  const sms = useCodigoSms(telefono)

  /** Null where the restaurant cannot send codes any more: its account was refused this very moment. */
  async function mandarCodigo(): Promise<boolean | null> {
    if (!esTelefono(telefono)) {
      avisar.error('Revisa tu teléfono', {
        descripcion: `Escribe tu WhatsApp a ${largoTelefono()} dígitos.${siEsDeFuera(datos.telefono)}`,
        sobre: SOBRE,
      })
      return false
    }
    try {
      if (await sms.mandar()) return true
      setConSms(false)
      return null
    } catch (causa) {
      avisar.error('No se pudo mandar el código', { descripcion: mensajeDeError(causa), sobre: SOBRE })
      return false
    }
  }

  async function registrar(conCodigo: boolean): Promise<void> {
    const correo = datos.correo.trim()
    const pruebaDelTelefono = conCodigo ? await sms.probar(codigo) : undefined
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
    espera: sms.espera,
    ocupado,
    enviar: () => ocupar(avanzar),
    reenviar: () => ocupar(mandarCodigo),
    cambiarNumero: () => setPaso('datos'),
  }
}
