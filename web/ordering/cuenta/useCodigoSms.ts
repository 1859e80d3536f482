import { useEffect, useRef, useState } from 'react'
import { pedirVerificacion } from '@/site/cliente/verificarTelefono.ts'

const ESPERA_POR_OMISION = 60

/** The code by text message that proves a new customer's number. */
export function useCodigoSms(telefono: string) {
  /** Seconds until another one can be asked for. */
  const [espera, esperar] = useState(0)
  useEffect(() => {
    if (espera <= 0) return
    const reloj = setTimeout(esperar, 1_000, espera - 1)
    return () => clearTimeout(reloj)
  }, [espera])
  /** A code is good for one proof, and the account may be refused after it. */
  const probado = useRef({ de: '', prueba: '' })

  /** False where the restaurant cannot send codes any more: its account was refused this very moment. */
  async function mandar(): Promise<boolean> {
    const respuesta = await pedirVerificacion({ accion: 'enviar', telefono })
    if (respuesta.activo === false) return false
    esperar(respuesta.espera || (respuesta.ok ? ESPERA_POR_OMISION : 0))
    if (!respuesta.ok) throw new Error(respuesta.error || 'No se pudo mandar el código')
    return true
  }

  /** Gives what proves the number to the backend. */
  async function probar(codigo: string): Promise<string> {
    const de = `${telefono} ${codigo}`
    if (probado.current.de !== de) {
      const { ok, token, error } = await pedirVerificacion({ accion: 'verificar', telefono, codigo })
      if (!ok || !token) throw new Error(error || 'Código incorrecto.')
      probado.current = { de, prueba: token }
    }
    return probado.current.prueba
  }

  return { espera, mandar, probar }
}
