import { cva } from 'class-variance-authority'

/** A button's look, for links and for what must load without the button itself. */
export const estilosBoton = cva(
  `inline-flex shrink-0 items-center justify-center gap-2 rounded-lg font-medium whitespace-nowrap select-none
   transition-[background-color,color,box-shadow,transform] duration-150 active:scale-[0.98]
   aria-disabled:pointer-events-none aria-disabled:opacity-50 aria-disabled:aria-busy:opacity-80
   forced-colors:border
   max-[17rem]:h-auto max-[17rem]:min-h-11 max-[17rem]:max-w-full max-[17rem]:whitespace-normal [&_svg]:size-[1.15em] [&_svg]:shrink-0`,
  {
    variants: {
      variant: {
        default: 'bg-primary text-primary-foreground inset-ring inset-ring-orilla hover:bg-primary/90',
        brand:
          'bg-brand text-brand-foreground shadow-brand inset-ring inset-ring-orilla hover:bg-brand/90 aria-disabled:shadow-none',
        slate:
          'bg-slate text-slate-foreground hover:bg-slate/90 dark:ring-1 dark:ring-white/15 dark:ring-inset',
        // Framed and never filled: beside a restaurant whose own colour is red, a red surface would say "go on".
        destructive: `border-2 border-destructive bg-card font-semibold text-destructive
          hover:bg-destructive/12`,
        outline: 'border border-border bg-card text-foreground hover:bg-accent',
        secondary: 'bg-secondary text-secondary-foreground hover:bg-secondary/70',
        ghost: 'text-foreground hover:bg-accent',
        link: 'h-auto px-0 text-enfasis underline-offset-4 hover:underline',
      },
      size: {
        default: 'h-11 px-4 text-sm',
        sm: 'h-9 px-3 text-sm',
        lg: 'h-13 px-6 text-base',
        icon: 'size-11 text-base',
      },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
)
