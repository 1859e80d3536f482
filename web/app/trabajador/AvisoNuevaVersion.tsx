import { RotateCw, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { aplicarNuevaVersion, buscarActualizacion, useVersionEsperando } from '@/app/trabajador/registro.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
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
    <div
      role="status"
      // Taps go through the notice, except on its buttons: what lies below stays in reach.
      className="pointer-events-none fixed top-[max(0.75rem,env(safe-area-inset-top))] left-1/2 z-100 flex -translate-x-1/2 items-center gap-3 rounded-full border bg-popover py-1 pr-1 pl-4 text-sm whitespace-nowrap text-popover-foreground shadow-lg animate-aparecer print:hidden"
    >
      Nueva versión disponible
      <Button size="sm" className="pointer-events-auto rounded-full" ocupado={recargando} onClick={recargar}>
        {!recargando && <RotateCw aria-hidden />}
        Recargar
      </Button>
      <BotonIcono
        icono={X}
        etiqueta="Cerrar aviso"
        onClick={() => setAplazado(true)}
        className="pointer-events-auto -ml-2 size-9 rounded-full"
      />
    </div>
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
