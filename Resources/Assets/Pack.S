// Takes the asset pack into the program as it is.
        .section .rodata
        .balign 16
        .globl  AssetPackBegin
        .globl  AssetPackEnd
AssetPackBegin:
        .incbin PACK
AssetPackEnd:

        .section .note.GNU-stack, "", @progbits
