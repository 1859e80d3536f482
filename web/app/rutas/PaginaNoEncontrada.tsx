import { useEffect, useLayoutEffect } from 'react'
import { Link, useLocation } from 'react-router'
import { useTitulo } from '@/core/pantalla/useTitulo.ts'
import { quitarPrimeraVista } from '@/core/sitio/quitarPrimeraVista.ts'
import { Button } from '@/ui/Button.tsx'

export function PaginaNoEncontrada() {
  const { pathname } = useLocation()
  useTitulo('Esta página no existe')
  useLayoutEffect(quitarPrimeraVista, [])
  useEffect(() => {
    console.error('404 Error: User attempted to access non-existent route:', pathname)
  }, [pathname])
  return (
    <main className="grid min-h-dvh place-content-center justify-items-center gap-4 p-6 text-center">
      <PlatoVacio />
      <div>
        <h1 className="text-2xl font-semibold text-balance">Esta página no existe</h1>
        <p className="mt-2 text-pretty text-muted-foreground">
          La buscamos por todo el restaurante y no la encontramos.
        </p>
      </div>
      <Button asChild size="lg">
        <Link to="/menu">Ver el menú</Link>
      </Button>
    </main>
  )
}

function PlatoVacio() {
  return (
    <svg
      viewBox="0 0 200 120"
      aria-hidden="true"
      className="w-56 text-enfasis"
      fill="none"
      stroke="currentColor"
    >
      <g strokeWidth="3" strokeLinecap="round" strokeLinejoin="round">
        <circle cx="100" cy="60" r="46" className="fill-card" />
        <circle cx="100" cy="60" r="31" opacity="0.35" />
        <path d="M22 18v22a9 9 0 0 0 18 0V18M31 18v84" />
        <path d="M169 102V18c-11 6-15 20-15 36h15" />
        <path d="M90 70c5-5 15-5 20 0M91 52h.01M109 52h.01" />
      </g>
    </svg>
  )
}
