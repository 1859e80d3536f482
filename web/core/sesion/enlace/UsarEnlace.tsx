import { useCallback, useEffect, useRef, useState } from 'react'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { cambiarLlegada } from '@/core/dominio/llegadaPorEnlace.ts'
import { MarcoMensaje } from '@/core/empresa/proveedor/MarcoMensaje.tsx'
import { esperarEnlace, seEsperaEnlace } from '@/core/sesion/enlace/enlacesPedidos.ts'
import { PreguntaDeCuenta } from '@/core/sesion/enlace/PreguntaDeCuenta.tsx'
import { SinRespuesta } from '@/core/sesion/enlace/SinRespuesta.tsx'
import { type EnlaceSinUsar, usarEnlace } from '@/core/sesion/enlace/usarEnlace.ts'
import { Button } from '@/ui/Button.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

interface UsarEnlaceProps {
  readonly enlace: EnlaceSinUsar
  readonly alTerminar: () => void
}

/** Asks before a link in a mail is used up, unless somebody here has asked for it. */
export default function UsarEnlace({ enlace, alTerminar }: UsarEnlaceProps) {
  const { correo, clase } = enlace
  const abierta = leerSesionGuardada()?.user.email ?? null
  // Its owner may only want to see who asks for another address, and is signed in all the same.
  const esSuya = clase !== 'email_change' && correo !== '' && abierta === correo
  const [esperado] = useState(() => esSuya || seEsperaEnlace(correo))
  const [estado, setEstado] = useState<'pregunta' | 'ocupado' | 'sinRespuesta'>(
    esperado ? 'ocupado' : 'pregunta',
  )

  const usar = useCallback(async () => {
    setEstado('ocupado')
    const llegada = await usarEnlace(enlace)
    if (!llegada) return setEstado('sinRespuesta')
    cambiarLlegada(llegada)
    alTerminar()
  }, [enlace, alTerminar])

  // Used twice, it would say that it had run out.
  const empezado = useRef(false)
  useEffect(() => {
    if (!esperado || empezado.current) return
    empezado.current = true
    void usar()
  }, [esperado, usar])

  function aceptar() {
    // The same person would else be asked about the same account again.
    if (correo) esperarEnlace(correo)
    void usar()
  }

  function rechazar() {
    cambiarLlegada(null)
    alTerminar()
  }

  if (estado === 'ocupado') return <PaginaCargando />
  if (estado === 'sinRespuesta') return <SinRespuesta alRepetir={usar} />
  if (clase !== 'email_change') {
    return <PreguntaDeCuenta correo={correo} abierta={abierta} alEntrar={aceptar} alRechazar={rechazar} />
  }
  return (
    <MarcoMensaje>
      <h1 className="text-2xl font-semibold text-balance">¿Cambiar el correo de tu cuenta?</h1>
      <p className="mt-3 text-muted-foreground">
        Alguien lo pidió, y por eso escribimos a{' '}
        <strong className="wrap-anywhere text-foreground">{correo}</strong>. Si no fuiste tú, no lo permitas.
      </p>
      <div className="mt-6 grid gap-3">
        <Button size="lg" onClick={aceptar}>
          Permitir el cambio
        </Button>
        <Button size="lg" variant="outline" onClick={rechazar}>
          No fui yo
        </Button>
      </div>
    </MarcoMensaje>
  )
}
