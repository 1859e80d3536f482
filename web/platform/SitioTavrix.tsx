import { urlLogotipoPlataforma } from '@/core/tema/urlLogotipoPlataforma.ts'
import { Button } from '@/ui/Button.tsx'

export default function SitioTavrix() {
  return (
    <main className="grid min-h-dvh place-content-center justify-items-center gap-6 p-6 text-center">
      <img src={urlLogotipoPlataforma} alt="Tavrix" className="h-10" />
      <h1 className="max-w-md text-2xl font-semibold text-balance">
        El control de tu restaurante, en un solo lugar.
      </h1>
      <Button asChild size="lg">
        <a href="/pos">Entrar</a>
      </Button>
    </main>
  )
}
