/** The inputs of this page. Those of the toolkit would bring as much along as the page itself weighs. */
export const ESTILO_CAMPO = `h-12 w-full scroll-mt-28 rounded-lg border border-input bg-white px-3 text-base text-foreground
  transition-[border-color,box-shadow] aria-invalid:border-destructive aria-invalid:inset-ring
  aria-invalid:inset-ring-destructive focus-visible:border-foreground focus-visible:outline-1
  focus-visible:outline-offset-0 focus-visible:outline-foreground`
