import { useEffect, useState } from 'react'
import { aplicarNuevaVersion, buscarActualizacion, useVersionEsperando } from '@/app/trabajador/registro.ts'
import { AvisoPendiente } from '@/ui/AvisoPendiente.tsx'
import { puedeRecargarse } from '@/ui/usePreguntarAlSalir.ts'

const ENTRE_REVISIONES_MS = 180_000
/** How long the notice stays away after somebody has put it off in the middle of a rush. */
const DESCANSO_MS = 3_600_000

/** A page stays open for days on a till: this tells the person at it that a new version has been published. */
export function AvisoNuevaVersion() {
  const publicada = useVersionPublicada()
  const esperando = useVersionEsperando()
  const [recargando, setRecargando] = useState(false)
  const [aplazado, setAplazado] = useState(false)
  useEffect(() => {
    if (!aplazado) return
    const reloj = setTimeout(() => setAplazado(false), DESCANSO_MS)
    return () => clearTimeout(reloj)
  }, [aplazado])
  if (aplazado || (!publicada && !esperando)) return null

  async function recargar() {
    if (!(await puedeRecargarse())) return
    setRecargando(true)
    void aplicarNuevaVersion()
  }

  return (
    <AvisoPendiente
      texto="Nueva versión disponible"
      accion="Recargar"
      ocupado={recargando}
      onAccion={recargar}
      onDespues={() => setAplazado(true)}
    />
  )
}

function useVersionPublicada(): boolean {
  const [hay, setHay] = useState(false)
  useEffect(() => {
    const propia = scriptDeEntrada(document.documentElement.innerHTML)
    // A page of the development server names no build.
    if (!propia) return
    let montado = true
    async function revisar() {
      const publicada = await leerPublicada()
      if (!montado || !publicada || publicada === propia) return
      setHay(true)
      buscarActualizacion()
    }
    const alMostrarse = () => {
      if (document.visibilityState === 'visible') void revisar()
    }
    const reloj = setInterval(revisar, ENTRE_REVISIONES_MS)
    window.addEventListener('focus', revisar)
    document.addEventListener('visibilitychange', alMostrarse)
    return () => {
      montado = false
      clearInterval(reloj)
      window.removeEventListener('focus', revisar)
      document.removeEventListener('visibilitychange', alMostrarse)
    }
  }, [])
  return hay
}

async function leerPublicada(): Promise<string | null> {
  try {
    // The smallest page that names the build: the site's own come drawn, and `/index.html` from the device's copy.
    const pagina = await fetch(`/pos?v=${Date.now()}`, { cache: 'no-store' })
    return scriptDeEntrada(await pagina.text())
  } catch {
    return null
  }
}

/** The script that a page starts with; its name changes with every build. */
export function scriptDeEntrada(html: string): string | null {
  return /\/assets\/index-[\w-]+\.js/.exec(html)?.[0] ?? null
}
