import { useState } from 'react'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { MensajeDeFormulario } from '@/core/sesion/MensajeDeFormulario.tsx'
import { TituloDePaso } from '@/core/sesion/restablecer/TituloDePaso.tsx'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { Button } from '@/ui/Button.tsx'
import { confirmar } from '@/ui/confirmar.tsx'

interface PreguntaDeEquipoProps {
  /** The restaurant that has made the account. */
  readonly equipo: string
  readonly alQuedarse: () => void
  readonly alSalir: () => void
}

/** A restaurant can add anybody's address to its team. Its owner could then neither order nor open a restaurant with it. */
export function PreguntaDeEquipo({ equipo, alQuedarse, alSalir }: PreguntaDeEquipoProps) {
  const { signOut } = useAuth()
  const [ocupado, setOcupado] = useState<'quedarse' | 'salir' | null>(null)
  const [mensaje, setMensaje] = useState<string | null>(null)

  async function quedarse() {
    setOcupado('quedarse')
    // Unanswered, the question comes again with the next link.
    await rpcSeguro('cuenta_probada', { p_trabajo_ahi: true })
    alQuedarse()
  }

  async function salir() {
    const seguro = await confirmar({
      titulo: `¿Quitar tu correo de ${equipo}?`,
      texto: 'Si nadie más está en ese restaurante y nunca ha vendido, se borra con todo lo que tenga.',
      accion: 'Quitar mi correo',
      destructiva: true,
    })
    if (!seguro) return
    setOcupado('salir')
    const { error } = await rpcSeguro('equipo_salir', {})
    setOcupado(null)
    if (error) return setMensaje(mensajeDeError(error))
    await signOut()
    alSalir()
  }

  return (
    <div className="grid gap-5">
      <TituloDePaso titulo={`¿Trabajas en ${equipo}?`}>
        Ese restaurante creó la cuenta con tu correo. Si no trabajas ahí, quítalo de su equipo.
      </TituloDePaso>
      <MensajeDeFormulario texto={mensaje} />
      <Button variant="brand" size="lg" ocupado={ocupado === 'quedarse'} onClick={quedarse}>
        Sí, trabajo ahí
      </Button>
      <Button variant="outline" size="lg" ocupado={ocupado === 'salir'} onClick={salir}>
        No, quitar mi correo
      </Button>
    </div>
  )
}
